/*
 * Checks that markup, surplus blanks and empty entries vanish while a lone "<" stays.
 */
import { expect, it } from 'vitest'
import { toPlainNotes } from './releaseNotes'

it.each([
  ['<p>更快\t <b>打印</b></p>\n\n\n\n宽 < 40 ', '更快 打印 \n\n宽 < 40'],
  [[{ note: '<li>甲</li>' }, { note: '<br>' }, {}, null, { note: '乙' }], '甲\n乙'],
  [7, ''],
])('%j reads %j', (notes, plain) => {
  expect(toPlainNotes(notes)).toBe(plain)
})
