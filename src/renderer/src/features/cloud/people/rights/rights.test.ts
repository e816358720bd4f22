/*
 * Checks the rules for scopes, permission choices and preset names as plain functions, with no
 * service or screen. Some expected texts are written out in Chinese, so a change of wording in the
 * scene texts breaks them.
 */
import { expect, it } from 'vitest'
import type { PermissionDefinition } from '@contract/index'
import { selectedScopeIsValid } from './dataScopes'
import { definitionsByGroup, sourceText, withPermissionChoice } from './permissionChoices'
import { proposedCopyName } from './presetRules'

// The cast lets in a group that the rules do not list, and 'x' must then appear nowhere. Both a
// and b have order 1 and keep their input order; c has 3 and comes last.
it('lists all six groups, each in the order that the service gives', () => {
  const definitions = [
    { name: 'c', group: 'print', sortOrder: 3 },
    { name: 'a', group: 'print', sortOrder: 1 },
    { name: 'b', group: 'print', sortOrder: 1 },
    { name: 'x', group: 'unknown', sortOrder: 2 },
  ] as PermissionDefinition[]
  const shown = [...definitionsByGroup(definitions)].map(
    ([group, members]) => `${group}:${members.map(({ name }) => name).join('')}`,
  )
  expect(shown.join(' ')).toBe('people: library: tasks: distributions: print:abc team:')
})

it('keeps one record for a code, the changed one last', () => {
  const denied = { code: 'print.print', effect: 'deny' } as const
  const other = { code: 'tasks.view', effect: 'allow' } as const
  expect(withPermissionChoice([denied, other], 'print.print', 'allow')).toEqual([
    other,
    { code: 'print.print', effect: 'allow' },
  ])
  expect(withPermissionChoice([denied, other], 'print.print', 'inherit')).toEqual([other])
})

it('says what blocks a right', () => {
  expect(
    sourceText({
      code: 'print.export',
      granted: false,
      source: 'preset',
      blockedBy: 'print_point',
    }),
  ).toBe('来自预设 · 打印点已关闭')
})

// Without a single point the scope is valid only if it includes its own.
it.each([
  [[], false, false],
  [[], true, true],
  [['a'], false, true],
])('a scope of the points %j, its own %s, is valid: %s', (ids, includeOwnPrintPoint, isValid) => {
  const scope = { mode: 'selected_print_points', printPointIds: ids, includeOwnPrintPoint } as const
  expect(selectedScopeIsValid(scope)).toBe(isValid)
})

// Of 30 units the ending 副本 takes 2, which leaves 28 for the source. After 27 signs, 𠮷 with its 2
// units would end at 29, so it goes whole; after 26 it ends at 28 and stays.
it.each([
  ['质检', '质检副本'],
  ['长'.repeat(30), `${'长'.repeat(28)}副本`],
  [`${'长'.repeat(27)}𠮷`, `${'长'.repeat(27)}副本`],
  [`${'长'.repeat(26)}𠮷长`, `${'长'.repeat(26)}𠮷副本`],
])('proposes a name for the copy of %s', (source, proposed) => {
  expect(proposedCopyName(source)).toBe(proposed)
})
