import type { DataScope, DataScopeView, PrintPoint } from '@contract/index'

/** An id that names no print point stays among the ids, but gets no name. */
export function scopeView(scope: DataScope, printPoints: readonly PrintPoint[]): DataScopeView {
  if (scope.mode !== 'selected_print_points') return { mode: scope.mode, printPoints: [] }
  return {
    ...structuredClone(scope),
    printPoints: scope.printPointIds
      .flatMap((pointId) => printPoints.filter(({ id }) => id === pointId))
      .map(({ id, name }) => ({ id, name })),
  }
}
