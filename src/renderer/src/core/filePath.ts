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

/** Characters that one system or another allows in no file name; a slash would lead elsewhere. */
// oxlint-disable-next-line no-control-regex
const UNSAFE_IN_NAME = /[\\/:*?"<>|\u0000-\u001F]/g

/** What a user calls his work may hold any character. */
export function asFileName(name: string): string {
  return name.replace(UNSAFE_IN_NAME, '_')
}
