/*
 * Asks the user through small browser windows and turns what their pages answer into the results
 * of a `DialogKit`. Each dialog goes through `show`, which opens a window, serves its page's
 * requests and settles once, by an answer, by closing or by failure. `choose` and `showMessage`
 * narrow that untyped answer to a path or a button position. Saving combines both, since the
 * question about replacing a file is a dialog of its own.
 */
import { readdir } from 'node:fs/promises'
import { existsSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import type { FileDialogOptions, FileFilter, MessageBoxOptions, Size } from '../../desktopShell'
import type { DialogHost, ProgramFacts } from '../hosts'
import { DIALOG_TITLES, type DialogKit, type DialogStage } from './dialogKit'
import type { DialogContent, FileChoice, FolderListing } from './page/dialogPage'

const MESSAGE_SIZE: Size = { width: 480, height: 260 }
const CHOOSER_SIZE: Size = { width: 680, height: 480 }
export const PAGE_DIALOG_WINDOWS = [MESSAGE_SIZE, CHOOSER_SIZE].map((bounds) => ({
  title: '',
  bounds,
}))

/** Dialogs of our own in small browser windows, for a system that has none to offer. */
export function createPageKit(facts: ProgramFacts, host: DialogHost): DialogKit {
  function show(content: DialogContent, title: string, size: Size, stage: DialogStage) {
    // What throws in here, such as a bridge script that cannot be read, rejects the promise.
    return new Promise<unknown>((resolveAnswer, reject) => {
      const options = {
        title,
        bounds: size,
        page: { file: join(facts.programFolder, 'dialog.html') },
        bridgeScript: readFileSync(join(facts.programFolder, 'dialogBridge.js'), 'utf8'),
        titleFromPage: false,
        developerTools: false,
        isNavigationAllowed: () => false,
      }
      const window = host.openDialogWindow(options, async (_sender, channel, args) => {
        if (channel === 'dialog:describe') return content
        if (channel === 'dialog:list' && content.kind === 'file') {
          return listFolder(String(args[0]), content, Number(args[1]))
        }
        // The answer must be settled before the window goes: closing it settles with null, and
        // only the first settlement counts.
        resolveAnswer(args[0])
        window.destroy()
      })
      stage.raiseWindow(window)
      // Tells a dialog that the user closed from one that never loaded or lost its page. The first
      // counts as cancelled, the second as an error.
      let isShown = false
      window.once('loaded', () => (isShown = true))
      window.once('pageGone', () => {
        isShown = false
        window.destroy()
      })
      const close = () => window.destroy()
      stage.signal.addEventListener('abort', close)
      // Every way of ending comes through here, so the abort listener does not outlive its window.
      window.once('closed', () => {
        stage.signal.removeEventListener('abort', close)
        if (isShown) resolveAnswer(null)
        else reject(new Error('The dialog has gone without an answer'))
      })
    })
  }

  async function choose(content: FileChoice, stage: DialogStage) {
    const answer = await show(content, content.title, CHOOSER_SIZE, stage)
    // The page joins all paths by slashes, which Windows' own file manager does not follow.
    return typeof answer === 'string' ? resolve(answer) : null
  }

  async function showMessage(options: MessageBoxOptions, stage: DialogStage) {
    const answer = await show({ kind: 'message', options }, options.title, MESSAGE_SIZE, stage)
    // A closed window or Escape gives null, which becomes the position of the cancel button.
    return typeof answer === 'number' ? answer : options.cancelButton
  }

  async function saveFile(options: FileDialogOptions, stage: DialogStage): Promise<string | null> {
    const path = await choose(describe('save', options), stage)
    // A cancelled choice and a path that is still free both return without a question.
    if (!path || !existsSync(path)) return path
    const mayReplace = (await showMessage(overwriteQuestion(path), stage)) === 0
    // Refusing leads back to the chooser, which starts at the refused path, so the folder and name
    // are kept. Only position 0, the replacing button, ends the round with an existing file.
    return mayReplace ? path : saveFile({ ...options, defaultPath: path }, stage)
  }

  return {
    openFile: (options, stage) => choose(describe('open', options), stage),
    saveFile,
    // `describe` gets no path here and fills in the home folder, so `folder` has to come after the
    // spread to win.
    openFolder: ({ title, folder = homedir() }, stage) =>
      choose({ ...describe('folder', { title, filters: [] }), folder }, stage),
    showMessage,
  }
}

/**
 * The default is the cancelling button, so that pressing Enter at once replaces nothing.
 */
function overwriteQuestion(path: string): MessageBoxOptions {
  return {
    type: 'warning',
    title: DIALOG_TITLES.save,
    message: `“${basename(path)}”已存在，要替换它吗？`,
    buttons: ['替换', '取消'],
    defaultButton: 1,
    cancelButton: 1,
  }
}

function describe(purpose: FileChoice['purpose'], options: FileDialogOptions): FileChoice {
  const { title = DIALOG_TITLES[purpose], filters, defaultPath } = options
  // A bare name lands in the home folder: with `/home/u` as home, `a.bvkp` gives the folder
  // `/home/u` and the name `a.bvkp`. Without a path this is the home folder itself, whose
  // `dirname` would be one level too high, hence the conditions below.
  const path = resolve(homedir(), defaultPath ?? '')
  return {
    kind: 'file',
    purpose,
    title,
    filters,
    folder: defaultPath ? dirname(path) : homedir(),
    name: defaultPath ? basename(path) : '',
  }
}

async function listFolder(
  folder: string,
  { filters, purpose }: FileChoice,
  filterIndex: number,
): Promise<FolderListing | null> {
  const path = resolve(homedir(), folder)
  try {
    const entries = await readdir(path, { withFileTypes: true })
    const visible = entries.filter((entry) => !entry.name.startsWith('.'))
    // Numbers in names sort by value, so `2.bvkp` comes before `10.bvkp`.
    const names = (isWanted: (entry: (typeof visible)[number]) => boolean) =>
      visible
        .filter(isWanted)
        .map((entry) => entry.name)
        .toSorted((a, b) => a.localeCompare(b, 'zh-CN', { numeric: true }))
    // At the root `dirname` returns the path itself, which is how the missing parent is
    // recognised.
    return {
      folder: path,
      parent: dirname(path) === path ? null : dirname(path),
      folders: names((entry) => entry.isDirectory()),
      files:
        purpose === 'folder'
          ? []
          : names((entry) => !entry.isDirectory() && fits(entry.name, filters[filterIndex])),
    }
  } catch {
    // One unreadable folder must not end the dialog, so the page gets null instead of an error.
    return null
  }
}

/**
 * Without a filter at that index every file fits. Only the name is lowered, so extensions have to
 * be given in lower case: `A.BVKP` fits `bvkp`.
 */
function fits(name: string, filter: FileFilter | undefined) {
  return (
    !filter || filter.extensions.some((extension) => name.toLowerCase().endsWith(`.${extension}`))
  )
}
