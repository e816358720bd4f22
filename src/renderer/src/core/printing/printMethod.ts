import { printRules } from '@/config/printRules'

/** How the user wants labels to reach printers, in the order of the settings. */
export const PRINT_METHODS = ['auto', 'gdi', 'tspl', 'zpl', 'legacy'] as const
export type PrintMethod = (typeof PRINT_METHODS)[number]

/** How they reach one printer: commands, bitmaps through its driver, or pages of the browser. */
export type PrintOutput = Exclude<PrintMethod, 'auto'>

/** Earlier versions stored these. */
const FORMER_METHODS = new Map<unknown, PrintMethod>([
  ['tsc', 'tspl'],
  ['driver', 'auto'],
])

export function normalizePrintMethod(value: unknown): PrintMethod {
  return FORMER_METHODS.get(value) ?? PRINT_METHODS.find((method) => method === value) ?? 'auto'
}

export function isTsplPrinterName(name: string): boolean {
  const upperName = name.toUpperCase()
  return printRules.recommendedPrinterKeywords.some((keyword) => upperName.includes(keyword))
}

export function resolvePrintOutput(
  method: PrintMethod,
  printerName: string,
  isWindows: boolean,
): PrintOutput {
  const automatic = isTsplPrinterName(printerName) ? 'tspl' : 'gdi'
  const output = method === 'auto' ? automatic : method
  return output === 'gdi' && !isWindows ? 'legacy' : output
}

export function isCommandOutput(output: PrintOutput): output is 'tspl' | 'zpl' {
  return output === 'tspl' || output === 'zpl'
}

/** For pages, which learn their system from nothing else. */
export function rendererIsWindows(): boolean {
  return typeof navigator !== 'undefined' && /windows/i.test(navigator.userAgent)
}
