import type { DataScope, DataScopeView, ScopeMode } from '@contract/index'
import { scene } from '@/config/scene'

const texts = scene.cloud.permissions.scope

export const SCOPE_LABELS: Readonly<Record<ScopeMode, string>> = {
  all: texts.all,
  selected_print_points: texts.selected,
  assigned_only: texts.assigned,
}

/** From the form in which the service reports a scope to the one in which it takes it. */
export function dataScopeInput(view: DataScopeView): DataScope {
  if (view.mode !== 'selected_print_points') return { mode: view.mode }
  const { mode, printPointIds, includeOwnPrintPoint } = view
  return { mode, printPointIds: [...printPointIds], includeOwnPrintPoint }
}

/** Null follows the preset. */
export function selectedScopeIsValid(scope: DataScope | null): boolean {
  if (scope?.mode !== 'selected_print_points') return true
  return scope.printPointIds.length > 0 || scope.includeOwnPrintPoint
}
