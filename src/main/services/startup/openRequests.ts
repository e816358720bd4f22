import { statSync } from 'node:fs'
import { extname, isAbsolute, resolve } from 'node:path'
import { brand } from '@brands/registry'
import type { AssociatedOpenRequest } from '@bridge/records'
import type { ShellWindow } from '@shell/desktopShell'
import { withoutLink } from '../files/paths'
import { sendEvent } from '../requests/sendEvent'

/** Files that the system asks the program to open. They wait until a page can take them. */
export interface OpenRequests {
  queueAssociatedOpenRequest: (request: AssociatedOpenRequest) => void
  takePendingAssociatedOpenRequest: () => AssociatedOpenRequest | null
  flushAssociatedOpenRequests: () => void
}

/** `readyWindow` answers the main window while its project can take files, else null. */
export function createOpenRequests(readyWindow: () => ShellWindow | null): OpenRequests {
  const pending: AssociatedOpenRequest[] = []

  function flushAssociatedOpenRequests() {
    const window = readyWindow()
    if (!window) return
    for (const request of pending.splice(0)) sendEvent(window, 'window:openFileRequested', request)
  }

  return {
    queueAssociatedOpenRequest(request) {
      pending.push(request)
      flushAssociatedOpenRequests()
    },
    takePendingAssociatedOpenRequest: () => pending.shift() ?? null,
    flushAssociatedOpenRequests,
  }
}

interface CommandLineOrigin {
  /** Relative paths are meant from here: that of the process which was given them. */
  workingFolder: string
  /** The program is just starting: a missing file then gives an empty project. */
  coldStart: boolean
}

export function requestFrom(
  commandLine: readonly string[],
  { workingFolder, coldStart }: CommandLineOrigin,
): AssociatedOpenRequest | null {
  const path = associatedPathFrom(commandLine, workingFolder)
  if (path === null) return null
  if (isExistingFile(path)) return { path: withoutLink(path), startEmpty: false }
  return coldStart ? { path: null, startEmpty: true } : null
}

const { project, template } = brand.fileTypes
const supportedExtensions = [`.${project.extension}`, `.${template.extension}`]

/** The first argument that names a project or template decides, whether or not it exists. */
function associatedPathFrom(commandLine: readonly string[], workingFolder: string): string | null {
  const path = commandLine
    .map((argument) => argument.replace(/^"(.*)"$/s, '$1'))
    .find((argument) => supportedExtensions.includes(extname(argument).toLowerCase()))
  if (path === undefined) return null
  return isAbsolute(path) ? path : resolve(workingFolder, path)
}

function isExistingFile(path: string): boolean {
  try {
    return statSync(path).isFile()
  } catch {
    return false
  }
}
