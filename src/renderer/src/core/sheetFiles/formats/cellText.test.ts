/*
 * Checks the text shown for a cell against a table of format, value and result.
 */
import { expect, it } from 'vitest'
import { cellText } from './cellText'

it.each([
  ['[$-804]General', 6901234567890, '6901234567890'],
  ['[$-804]@', '007', '007'],
  ['[$-804]@"件"', '三', '三件'],
  ['0.00', '1.005', '1.005'],
  ['[$$-409]0.00', 3, '$3.00'],
  ['0.00E+00', 6901234567890, '6.90E+12'],
  ['[$-F800]dddd\\,\\ mmmm\\ dd\\,\\ yyyy', 45356, '2024年3月5日'],
  ['[$-F400]h:mm:ss\\ AM/PM', 0.6, '14:24:00'],
  ['[DBNum1][$-804]yyyy"年"m"月"d"日";@', 45651, '二〇二四年十二月二十五日'],
  ['[DBNum2][$-804]General', 100205.5, '壹拾万零贰佰零伍.伍'],
])('%s shows %s as %s', (z, v, text) => {
  // The cell type follows the JavaScript type, so '1.005' is text and 0.00 does not round it.
  expect(cellText({ t: typeof v === 'number' ? 'n' : 's', v, z }, { is1904: false })).toBe(text)
})
