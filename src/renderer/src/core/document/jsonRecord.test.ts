/*
 * Checks that the depth limit counts only real nesting, and that it holds for huge texts.
 */
import { expect, it } from 'vitest'
import { parseJson, readJson } from './jsonRecord'

const nested = (levels: number) => '['.repeat(levels) + ']'.repeat(levels)

// Each text has more than 500 opening brackets, yet few are open at once outside of strings.
it.each([
  { name: 'brackets in texts', text: JSON.stringify([`"\\${nested(900)}\\`, nested(900)]) },
  { name: 'many values beside each other', text: `[${nested(9)}${`,${nested(9)}`.repeat(900)}]` },
])('does not count $name as nesting', ({ text }) => {
  expect(JSON.stringify(readJson(text))).toBe(text)
})

it('refuses at once what would keep the parser busy for minutes', () => {
  for (const text of [nested(5_000_000), '{"a":'.repeat(5_000_000)]) {
    expect(() => readJson(text)).toThrow(SyntaxError)
    expect(parseJson(text)).toBeNull()
  }
})
