/*
 * Checks that the bare name is used while free, even beside a numbered one, and that numbering
 * starts at 2.
 */
import { expect, it } from 'vitest'
import { uniqueTemplateName } from './uniqueTemplateName'

it.each([
  { taken: [], name: '吊牌' },
  { taken: ['吊牌 2'], name: '吊牌' },
  { taken: ['吊牌', '吊牌 2'], name: '吊牌 3' },
])('beside $taken a new template is called $name', ({ taken, name }) => {
  const existing = taken.map((each) => ({ name: each }))
  expect(uniqueTemplateName('吊牌', existing)).toBe(name)
})
