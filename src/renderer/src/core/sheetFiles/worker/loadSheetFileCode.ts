import type * as code from './sheetFileCode'

export type SheetFileCode = () => typeof code

declare global {
  /** Comes with its script. */
  var sheetFileCode: SheetFileCode
}

let loading: Promise<SheetFileCode> | null = null

/** Its half megabyte is touched when the first file comes, not when the page starts. */
export async function loadSheetFileCode(): Promise<SheetFileCode> {
  if ('sheetFileCode' in globalThis) return globalThis.sheetFileCode
  loading ??= new Promise((resolve, reject) => {
    const script = document.createElement('script')
    script.src = './sheetFiles.js'
    script.addEventListener('load', () => resolve(globalThis.sheetFileCode))
    script.addEventListener('error', () => {
      loading = null
      reject(new Error('The script for spreadsheet files cannot be loaded.'))
    })
    document.head.append(script)
  })
  return loading
}

export function createSheetFileWorker(sheetFileCode: SheetFileCode): Worker {
  const url = URL.createObjectURL(new Blob([`(${sheetFileCode})().answerPage()`]))
  try {
    return new Worker(url)
  } finally {
    URL.revokeObjectURL(url)
  }
}
