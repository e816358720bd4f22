/**
 * Picks the known setting commands out of raw driver output, trimmed but in their order and
 * spelling, and drops the rest.
 */
const MAX_LINE_LENGTH = 80
const SETTING_LINE =
  /^(GAP|BLINE|SPEED|DENSITY|OFFSET|SHIFT|REFERENCE|SET (RIBBON|TEAR|STRIPER|PEEL|CUTTER|PARTIAL_CUTTER|BACK|HEAD|GAP))\b/i

/** The settings that a driver writes before the content of its first page. */
export function extractDriverSettingLines(output: Buffer): string[] {
  // Latin-1 makes one character of each byte, so binary data cannot break the decoding and fails
  // the test for printable characters later.
  const lines = output
    .toString('latin1')
    .split(/\r\n|\n|\r/)
    .map((line) => line.trim())
  const content = lines.findIndex((line) => /^CLS\b/i.test(line))
  // Without a CLS the whole output is searched; -1 as the end would lose the last line.
  return lines.slice(0, content === -1 ? undefined : content).filter(isSettingLine)
}

function isSettingLine(line: string): boolean {
  return line.length <= MAX_LINE_LENGTH && /^[\x20-\x7e]+$/.test(line) && SETTING_LINE.test(line)
}
