/*
 * Checks formatSourceDate with tables of cases: leap days, year ends, years below 100, tokens, and
 * input it must refuse.
 */
import { expect, it } from 'vitest'
import { formatSourceDate } from './sourceDate'

// In the second case 365 days from 2023-03-01 end on 2024-02-29, because that span takes in the
// leap day.
it.each([
  { today: '2024-02-28', offset: 1, format: 'YYYY-MM-DD', text: '2024-02-29' },
  { today: '2023-03-01', offset: 365, format: 'YYYYMMDD', text: '20240229' },
  {
    today: '2024-01-01',
    offset: -1,
    format: 'YY年MM月DD日 YYYYY yyyy',
    text: '23年12月31日 2023Y yyyy',
  },
  { today: '0099-12-31', offset: 1, format: 'YYYY', text: '0100' },
  { today: new Date(2005, 5, 7, 23, 59), offset: 0, format: 'YY/MM/DD', text: '05/06/07' },
])('$today and $offset days as $format is $text', ({ today, offset, format, text }) => {
  expect(formatSourceDate(today, offset, format)).toBe(text)
})

it.each([
  { today: '2023-02-30', message: 'today 不是有效日期' },
  { today: '2023-02-00', message: 'today 不是有效日期' },
  { today: new Date(NaN), message: 'today 不是有效日期' },
  { today: '2023-2-3', message: 'today 必须是 YYYY-MM-DD 或有效 Date' },
])('refuses $today', ({ today, message }) => {
  expect(() => formatSourceDate(today, 0, 'YYYY')).toThrow(message)
})

// 1e9 days pass the largest moment a Date can hold; -1e6 days lead some 2,738 years back, before
// year 0.
it.each([1e9, -1e6])('refuses to go %d days, out of the calendar', (offset) => {
  expect(() => formatSourceDate('2024-02-28', offset, 'YYYY')).toThrow('超出了日历的范围')
})
