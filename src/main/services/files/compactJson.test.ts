/*
 * Checks that compacting gives the same text as JSON.stringify without layout, and that broken
 * input stays broken. In "[1 2]" one space must survive, or the text would turn into the valid
 * "[12]".
 */
import { expect, it } from 'vitest'
import { compactJson } from './compactJson'

const compact = (text: string) => compactJson(Buffer.from(text)).toString()

it('takes the layout out of a text, and nothing else', () => {
  const value = { '甲 "{ ,': [' \\" ', '\\', '\n', 1.5, -2e9, null, {}, []], 乙: { a: [true, ''] } }
  for (const layout of [0, 2, '\t']) {
    expect(compact(JSON.stringify(value, null, layout))).toBe(JSON.stringify(value))
  }
  expect(compact(' \r\n[ 1 , 2 ] ')).toBe('[1,2]')
})

it.each(['[1 2]', '[tr ue]', '[1\n\n2]', '["a" "b"]', '["a', '["a\\', '[1,\u00002]', '\ufeff[1]'])(
  'makes no JSON of %j',
  (text) => {
    expect(() => JSON.parse(compact(text))).toThrow()
  },
)
