/*
 * Offers the shell's dialogs and decides who shows them: the test harness, the system's own kit
 * or, when there is none or it fails, a page. A call goes through own, which ties the dialog to
 * its owner window and to an optional withdrawal, and then through ask, which picks the kit and
 * falls back. Both ways of ending a dialog early meet in one abort signal, and that gives the
 * cancelled answer instead of an error.
 */
import type { ShellDialogs, ShellWindow } from '../../desktopShell'
import { hasCommand } from '../commands'
import type { DialogHost, ProgramFacts } from '../hosts'
import { openTestHarness } from '../testHarness'
import type { DialogKit, DialogStage } from './dialogKit'
import { createStage } from './dialogStage'
import { kdialogKit } from './kdialog'
import { macKit } from './mac'
import { createPageKit } from './pageKit'
import { createScriptedKit } from './scripted'
import { windowsKit } from './windows'
import { zenityKit } from './zenity'

type Show<Answer> = (kit: DialogKit, stage: DialogStage) => Promise<Answer>

export function createDialogs(
  facts: ProgramFacts,
  host: DialogHost,
  reportFailure: (reason: string) => void,
): ShellDialogs {
  const harness = openTestHarness(facts)
  const pageKit = createPageKit(facts, host)

  /** A failure is never taken for Cancel: that may be the answer which throws work away. */
  async function ask<Answer>(show: Show<Answer>, stage: DialogStage): Promise<Answer> {
    const kit = harness ? createScriptedKit(harness) : systemKit()
    try {
      // The await is needed: without it a rejected dialog would leave the function past this
      // catch.
      if (kit) return await show(kit, stage)
    } catch (error) {
      // A dialog that was closed on purpose is neither reported nor shown again as a page.
      if (stage.signal.aborted) throw error
      reportFailure(error instanceof Error ? error.message : String(error))
    }
    return show(pageKit, stage)
  }

  /** The owner takes no input meanwhile, and takes its dialog along when it closes. */
  async function own<Answer>(
    wanted: ShellWindow | null | undefined,
    cancelled: Answer,
    show: Show<Answer>,
    withdrawn?: AbortSignal,
  ): Promise<Answer> {
    // A destroyed window is treated as no owner, so the dialog still appears.
    const owner = wanted && !wanted.isDestroyed() ? wanted : null
    const ended = new AbortController()
    const end = () => ended.abort()
    const releaseInput = owner?.holdInput()
    owner?.once('closed', end)
    withdrawn?.addEventListener('abort', end)
    try {
      return await ask(show, createStage(host, owner, ended.signal))
    } catch (error) {
      // Here the signal can only come from the closed owner or the withdrawal, because the call in
      // finally runs later.
      if (ended.signal.aborted) return cancelled
      throw error
    } finally {
      // Also after a normal answer, so that work still waiting on the stage's signal can stop.
      end()
      owner?.off('closed', end)
      withdrawn?.removeEventListener('abort', end)
      releaseInput?.()
    }
  }

  return {
    openFile: (options, owner) => own(owner, null, (kit, stage) => kit.openFile(options, stage)),
    saveFile: (options, owner) => own(owner, null, (kit, stage) => kit.saveFile(options, stage)),
    openFolder: (options, owner) =>
      own(owner, null, (kit, stage) => kit.openFolder(options, stage)),
    // A message box has no null answer; ended early, it answers its cancel button.
    showMessage: (options, owner, withdrawn) =>
      own(owner, options.cancelButton, (kit, stage) => kit.showMessage(options, stage), withdrawn),
  }
}

function systemKit(): DialogKit | null {
  if (process.platform === 'win32') return windowsKit
  if (process.platform === 'darwin') return macKit
  // The variable may list several desktops separated by colons, so it is searched and not
  // compared.
  const isPlasma = process.env.XDG_CURRENT_DESKTOP?.includes('KDE')
  if (isPlasma && hasCommand('kdialog')) return kdialogKit
  if (hasCommand('zenity')) return zenityKit
  return hasCommand('kdialog') ? kdialogKit : null
}
