import { basename, dirname, join } from 'node:path'

/** Longer names are refused by the file systems in use. */
export const MAX_NAME_BYTES = 255

/** A hidden file beside another, named after it as far as the ending leaves room. */
export function hiddenPathBeside(path: string, ending: string): string {
  const name = Buffer.from(`.${basename(path)}`).subarray(0, MAX_NAME_BYTES - ending.length)
  // Streaming leaves out a last character that was cut in two.
  return join(dirname(path), new TextDecoder().decode(name, { stream: true }) + ending)
}
