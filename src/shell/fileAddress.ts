import { pathToFileURL } from 'node:url'

/** As the browser reports it: with the drive's letter in upper case, however the path has it. */
export function fileAddress(path: string): string {
  const { href } = pathToFileURL(path)
  return href.replace(/(?<=^file:\/\/\/)[a-z](?=:\/)/, (drive) => drive.toUpperCase())
}
