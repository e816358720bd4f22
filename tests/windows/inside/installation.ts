import { appendFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { setTimeout } from 'node:timers/promises'
import { nativeLibrary } from '@shell/native/nativeLibrary'
import { holdFile } from '@shell/updater/heldFile'
import { startInstaller } from '@shell/updater/startInstaller'

/** As the program does when its last window has closed: this process ends right afterwards. */
export const startUpdate = startInstaller

/** What a double click on the file does. */
export function openFile(path: string): number {
  const open = nativeLibrary('shell32.dll').library.func(
    'intptr_t __stdcall ShellExecuteW(void *owner, str16 verb, str16 file, str16 arguments, str16 folder, int show)',
  )
  return Number(open(null, null, path, null, null, 1))
}

function user32() {
  const { library } = nativeLibrary('user32.dll')
  return {
    find: library.func('intptr_t __stdcall FindWindowExW(intptr_t, intptr_t, str16, str16)'),
    isVisible: library.func('int __stdcall IsWindowVisible(intptr_t)'),
    getText: library.func('int __stdcall GetWindowTextW(intptr_t, void *, int)'),
    post: library.func('int __stdcall PostMessageW(intptr_t, uint32_t, uintptr_t, intptr_t)'),
  }
}

const WM_CLOSE = 0x10

/** Empty until a box with this title is seen: it has its title before its texts. */
export function textsOfBox(title: string): string {
  const { find, isVisible, getText } = user32()
  const box = find(0, 0, null, title)
  if (!box || !isVisible(box)) return ''
  const text = Buffer.alloc(8192)
  let texts = ''
  for (let part = find(box, 0, null, null); part; part = find(box, part, null, null)) {
    texts += text.toString('utf16le', 0, 2 * getText(part, text, text.length / 2))
  }
  return texts
}

export function closeBox(title: string): void {
  const { find, post } = user32()
  post(find(0, 0, null, title), WM_CLOSE, 0, 0)
}

/** Opens a file, waits for a box with this title, and answers what it says when it is closed. */
export async function openUntilBox(path: string, title: string): Promise<string> {
  openFile(path)
  while (!textsOfBox(title)) await setTimeout(50)
  const texts = textsOfBox(title)
  while (textsOfBox(title)) {
    closeBox(title)
    await setTimeout(50)
  }
  return texts
}

/** Answers how each try ends to exchange a file that is about to be started. */
export function exchangeHeldFile(path: string) {
  const other = `${path}.other`
  writeFileSync(other, '')
  const held = holdFile(path)
  const tries = {
    write: () => appendFileSync(path, 'x'),
    replace: () => renameSync(other, path),
    move: () => renameSync(path, `${path}.moved`),
    remove: () => rmSync(path),
  }
  const ends = Object.entries(tries).map(([name, exchange]) => {
    try {
      exchange()
      return [name, 'done']
    } catch (error) {
      return [name, error instanceof Error && 'code' in error && error.code]
    }
  })
  held.letGo()
  rmSync(other)
  return Object.fromEntries(ends)
}

/** As a virus scanner does with a fresh file. */
export async function holdNewFile(path: string, forMs: number): Promise<void> {
  const held = await firstOf(() => holdFile(path))
  await setTimeout(forMs)
  held.letGo()
}

async function firstOf<Found>(find: () => Found): Promise<Found> {
  for (;;) {
    try {
      return find()
    } catch {
      await setTimeout(1)
    }
  }
}
