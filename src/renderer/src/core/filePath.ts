/** Paths come from the main process, so from any system. The last segment, empty for a folder. */
export function fileNameOf(path: string): string {
  return path.split(/[\\/]/).at(-1) ?? ''
}

/** As people name a file in speech: without its folder and ending. */
export function fileTitleOf(path: string): string {
  return fileNameOf(path).replace(/\.[^.]*$/, '')
}

/** In lower case and without its dot. */
export function extensionOf(path: string): string {
  return (path.split('.').at(-1) ?? '').toLowerCase()
}
