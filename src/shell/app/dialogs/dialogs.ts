import type { ShellDialogs, ShellWindow } from '../../desktopShell'
import { hasCommand } from '../commands'
import type { DialogHost, ProgramFacts } from '../hosts'
import { openTestHarness } from '../testHarness'
import type { DialogKit } from './dialogKit'
import { kdialogKit } from './kdialog'
import { macKit } from './mac'
import { createPageKit } from './pageKit'
import { createScriptedKit } from './scripted'
import { windowsKit } from './windows'
import { zenityKit } from './zenity'

export function createDialogs(facts: ProgramFacts, host: DialogHost): ShellDialogs {
  const harness = openTestHarness(facts)
  let kit: DialogKit | null = harness && createScriptedKit(harness)
  const getKit = () => (kit ??= chooseKit(facts, host))

  /** The owner takes no input meanwhile, and takes its dialog along when it closes. */
  async function own<T>(
    owner: ShellWindow | null | undefined,
    show: (shown: DialogKit, signal: AbortSignal) => Promise<T>,
  ): Promise<T> {
    const ended = new AbortController()
    if (!owner || owner.isDestroyed()) return show(getKit(), ended.signal)
    const end = () => ended.abort()
    const releaseInput = host.holdInput(owner)
    owner.once('closed', end)
    try {
      return await show(getKit(), ended.signal)
    } finally {
      owner.off('closed', end)
      releaseInput()
    }
  }

  return {
    openFile: (options, owner) => own(owner, (shown, signal) => shown.openFile(options, signal)),
    saveFile: (options, owner) => own(owner, (shown, signal) => shown.saveFile(options, signal)),
    openFolder: (options, owner) =>
      own(owner, (shown, signal) => shown.openFolder(options, signal)),
    showMessage: (options, owner) =>
      own(owner, (shown, signal) => shown.showMessage(options, signal)),
  }
}

function chooseKit(facts: ProgramFacts, host: DialogHost): DialogKit {
  if (process.platform === 'win32') return windowsKit
  if (process.platform === 'darwin') return macKit
  const isPlasma = process.env.XDG_CURRENT_DESKTOP?.includes('KDE')
  if (isPlasma && hasCommand('kdialog')) return kdialogKit
  if (hasCommand('zenity')) return zenityKit
  return hasCommand('kdialog') ? kdialogKit : createPageKit(facts, host)
}
