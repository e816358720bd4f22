/*
 * Checks how prices are rounded, grouped and signed, and which inputs give null.
 */
import { expect, it } from 'vitest'
import { formatDecimal } from './decimalText'

it.each([
  { input: '1234.565', decimals: 2, text: '1,234.57' },
  { input: '-1.005', decimals: 2, text: '-1.01' },
  { input: '　-0.004 ', decimals: 2, text: '0.00' },
  { input: '12.5', decimals: 0, text: '13' },
  { input: '+1,2345678,', decimals: 0, text: '12,345,678' },
  { input: '5.', decimals: 2, text: '5.00' },
  { input: '007', decimals: 0, text: '7' },
  { input: '99999999999999999999.99', decimals: 1, text: '100,000,000,000,000,000,000.0' },
  { input: '12,50', decimals: 2, text: null },
  { input: '1.299,0 ', decimals: 2, text: null },
  { input: '', decimals: 2, text: null },
  { input: '.5', decimals: 2, text: null },
  { input: '1e3', decimals: 2, text: null },
  { input: '１２', decimals: 2, text: null },
  { input: '￥12', decimals: 2, text: null },
])('writes "$input" with $decimals decimals as $text', ({ input, decimals, text }) => {
  expect(formatDecimal(input, decimals, true)).toBe(text)
})

it('refuses decimals that no price has', () => {
  // 21 is the first whole number above the limit.
  expect(() => formatDecimal('1', 21, false)).toThrow('价格小数位必须是 0–20 的整数')
})
