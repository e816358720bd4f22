import { hasCommand, runCommand } from '../commands'
import { commandFailure, type DialogStage } from './dialogKit'

/** Else the dialog of a program that was killed stays on the desktop. */
const DIE_WITH_US = ['--pdeathsig', 'KILL']

/**
 * The exit code names the button, from 0 to `lastCode`. These commands also end with 1 when they
 * cannot start: without a window before it, that is no answer.
 */
export async function askCommand(name: string, args: string[], stage: DialogStage, lastCode = 1) {
  let hasAppeared: (() => boolean) | undefined
  const options = {
    signal: stage.signal,
    started: (pid: number) => (hasAppeared = stage.raiseCommand(pid)),
  }
  const result = hasCommand('setpriv')
    ? await runCommand('setpriv', [...DIE_WITH_US, name, ...args], options)
    : await runCommand(name, args, options)
  const { code, output } = result
  if (code === null || code > lastCode || (code !== 0 && !hasAppeared?.())) {
    throw commandFailure(name, result)
  }
  return { code, output: output.replace(/\n$/, '') }
}
