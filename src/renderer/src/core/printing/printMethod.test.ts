/*
 * Checks the way from a stored setting to the output for one printer, on Windows and elsewhere.
 * Each stored value is normalized first, then resolved with the printer's name.
 */
import { expect, it } from 'vitest'
import { normalizePrintMethod, resolvePrintOutput } from './printMethod'

// Unknown values such as 300 become 'auto', and only then does the name decide, in either case of
// letters. A chosen 'gdi' stays even on a TSC printer, but turns into 'legacy' off Windows.
it.each([
  { stored: 'tsc', printer: 'ZD421', windows: 'tspl', elsewhere: 'tspl' },
  { stored: 'driver', printer: 'ZD421', windows: 'gdi', elsewhere: 'legacy' },
  { stored: undefined, printer: '', windows: 'gdi', elsewhere: 'legacy' },
  { stored: 300, printer: 'office tsc te244', windows: 'tspl', elsewhere: 'tspl' },
  { stored: 'auto', printer: 'Ttp-247', windows: 'tspl', elsewhere: 'tspl' },
  { stored: 'gdi', printer: 'TSC', windows: 'gdi', elsewhere: 'legacy' },
  { stored: 'zpl', printer: 'TSC', windows: 'zpl', elsewhere: 'zpl' },
  { stored: 'legacy', printer: 'TSC', windows: 'legacy', elsewhere: 'legacy' },
])('"$stored" prints on "$printer" by $windows or $elsewhere', (row) => {
  const method = normalizePrintMethod(row.stored)
  expect(resolvePrintOutput(method, row.printer, true)).toBe(row.windows)
  expect(resolvePrintOutput(method, row.printer, false)).toBe(row.elsewhere)
})
