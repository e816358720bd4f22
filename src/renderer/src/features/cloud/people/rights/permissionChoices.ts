/*
 * Turns permission records into choices and texts to show, and a choice back into overrides.
 * 'inherit' is never stored: it stands for a code without an override, so `choiceFor` and
 * `withPermissionChoice` must agree on that. Inputs stay unchanged, since each function builds a
 * new array, map or text.
 */
import type {
  EffectivePermissionItem,
  PermissionCode,
  PermissionDefinition,
  PermissionOverride,
} from '@contract/index'
import { scene } from '@/config/scene'

export type PermissionGroup = PermissionDefinition['group']
export type PermissionChoice = 'inherit' | PermissionOverride['effect']

const permissionGroupOrder: readonly PermissionGroup[] = [
  'people',
  'library',
  'tasks',
  'distributions',
  'print',
  'team',
]

/** A group without definitions is listed too. */
export function definitionsByGroup(
  definitions: readonly PermissionDefinition[],
): Map<PermissionGroup, PermissionDefinition[]> {
  // The sort is stable and works on a copy: equal `sortOrder` keeps the order of the input.
  const sorted = definitions.toSorted((a, b) => a.sortOrder - b.sortOrder)
  // The fixed order drives the map, so a definition of a group outside it is left out.
  return new Map(
    permissionGroupOrder.map((key) => [key, sorted.filter(({ group }) => group === key)]),
  )
}

export function choiceFor(
  { overrides }: { readonly overrides: readonly PermissionOverride[] },
  code: PermissionCode,
): PermissionChoice {
  return overrides.find((override) => override.code === code)?.effect ?? 'inherit'
}

export function withPermissionChoice(
  overrides: readonly PermissionOverride[],
  code: PermissionCode,
  choice: PermissionChoice,
): PermissionOverride[] {
  // The old record goes first, or `choiceFor` would find it before the new one.
  const others = overrides.filter((override) => override.code !== code)
  return choice === 'inherit' ? others : [...others, { code, effect: choice }]
}

export function effectiveByCode(
  items: readonly EffectivePermissionItem[],
): Map<PermissionCode, EffectivePermissionItem> {
  return new Map(items.map((item) => [item.code, item]))
}

export function sourceText({ source, blockedBy }: EffectivePermissionItem): string {
  const texts = scene.cloud.permissions.detail
  return blockedBy ? `${texts.source[source]} · ${texts.blocked[blockedBy]}` : texts.source[source]
}
