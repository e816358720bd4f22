import type { ElementSource } from '../document/records'

/** Whether a running number stands in it. */
export function hasSerial(source: ElementSource): boolean {
  if (source.mode !== 'concat') return source.mode === 'serial'
  return source.parts.some((part) => part.kind === 'variable' && hasSerial(part.source))
}
