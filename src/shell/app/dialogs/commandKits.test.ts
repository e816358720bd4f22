/*
 * Tests the zenity and kdialog kits without showing a dialog. A shell script named after the
 * command is put at the front of PATH; it writes down its arguments, prints a prepared output and
 * ends with a prepared code. The tests then check both directions: which arguments the kit passed,
 * and how it read the output and the exit code. The scripts share one folder and one record, so
 * each call overwrites the last.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import type { MessageBoxOptions } from '../../desktopShell'
import type { DialogStage } from './dialogKit'
import { kdialogKit } from './kdialog'
import { zenityKit } from './zenity'

let folder: string
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'dialogs-'))
  // The folder goes first so that the script hides a real zenity or kdialog, while the rest of
  // PATH stays for the tools the script and the kits need.
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`)
})
afterAll(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

/** A user who ends the box in one way; the command notes how it was called. */
function playUser(command: string, { code, output = '' }: { code: number; output?: string }) {
  // printf writes one argument per line, which lets the tests match a whole argument by its
  // closing newline.
  const script = `#!/bin/sh\nprintf '%s\\n' "$@" > ${join(folder, 'called')}\nprintf '%s' '${output}'\nexit ${code}\n`
  writeFileSync(join(folder, command), script)
  // Without the execute bit neither hasCommand nor the system would accept the script.
  chmodSync(join(folder, command), 0o755)
}
const called = () => readFileSync(join(folder, 'called'), 'utf8')
/**
 * Reports that a window has appeared, so exit code 1 counts as the user's answer and not as a
 * failed start.
 */
const stage: DialogStage = {
  signal: new AbortController().signal,
  raiseWindow() {},
  raiseCommand: () => () => true,
}

const question: MessageBoxOptions = {
  type: 'question',
  title: '标签',
  message: '保存吗？',
  buttons: ['保存', '不保存', '取消'],
  defaultButton: 0,
  cancelButton: 2,
}
/** Closing the box and its default are the same button. */
const hang: MessageBoxOptions = { ...question, buttons: ['等待', '关闭'], cancelButton: 0 }

// The fake commands are sh scripts, which Windows cannot run.
describe.skipIf(process.platform === 'win32')('a message box answers the chosen button', () => {
  // In the kdialog rows the cancel button is moved to the end: for the hang box the order is [1,
  // 0], so code 0 answers button 1 and code 1 answers button 0.
  it.each([
    { kit: 'zenity', box: question, code: 0, button: 0 },
    { kit: 'zenity', box: question, code: 1, output: '不保存\n', button: 1 },
    { kit: 'zenity', box: question, code: 1, button: 2 },
    { kit: 'zenity', box: hang, code: 0, button: 1 },
    { kit: 'zenity', box: hang, code: 1, button: 0 },
    { kit: 'kdialog', box: question, code: 0, button: 0 },
    { kit: 'kdialog', box: question, code: 1, button: 1 },
    { kit: 'kdialog', box: question, code: 2, button: 2 },
    { kit: 'kdialog', box: hang, code: 0, button: 1 },
    { kit: 'kdialog', box: hang, code: 1, button: 0 },
  ])('$kit, $box.buttons, code $code: $button', async ({ kit, box, button, ...end }) => {
    playUser(kit, end)
    const dialogs = kit === 'zenity' ? zenityKit : kdialogKit
    expect(await dialogs.showMessage(box, stage)).toBe(button)
  })
})

describe.skipIf(process.platform === 'win32')('a file dialog', () => {
  const options = { filters: [{ name: '工程文件', extensions: ['bvkp'] }], defaultPath: '新.bvkp' }

  it('answers the path as it is', async () => {
    playUser('zenity', { code: 0, output: '/家/a b.bvkp\n' })
    expect(await zenityKit.saveFile(options, stage)).toBe('/家/a b.bvkp')
    // The extension is offered in both cases, since the patterns may be matched by exact case.
    expect(called()).toContain('--file-filter=工程文件 | *.bvkp *.BVKP\n')
    playUser('kdialog', { code: 0, output: '/家/a b.bvkp\n' })
    expect(await kdialogKit.openFile(options, stage)).toBe('/家/a b.bvkp')
    expect(called()).toContain('\n工程文件 (*.bvkp *.BVKP)\n')
  })

  it('for a folder begins in one that can be chosen', async () => {
    playUser('zenity', { code: 0, output: '/家' })
    await zenityKit.openFolder({ folder: '/家' }, stage)
    // The closing slash makes zenity start inside the folder rather than select it in its parent.
    expect(called()).toContain('--filename=/家/\n')
    await zenityKit.openFolder({}, stage)
    expect(called()).toContain(`--filename=${homedir()}/\n`)
  })

  it('answers null when it was cancelled', async () => {
    playUser('zenity', { code: 1 })
    expect(await zenityKit.openFile(options, stage)).toBeNull()
  })
})

// The first two end with an error before a window was seen. The third had a window, but 139 lies
// beyond the codes that name a button.
it.skipIf(process.platform === 'win32').each([
  { name: 'cannot start', code: 1, hasAppeared: false },
  { name: 'knows no such option', code: 255, hasAppeared: false },
  { name: 'crashes', code: 139, hasAppeared: true },
])('a command that $name gives no answer', async ({ code, hasAppeared }) => {
  const seen = { ...stage, raiseCommand: () => () => hasAppeared }
  for (const [command, kit] of Object.entries({ zenity: zenityKit, kdialog: kdialogKit })) {
    playUser(command, { code })
    await expect(kit.showMessage(question, seen)).rejects.toThrow(`gave no answer (${code})`)
    // A failed file dialog has to throw as well; null would look like a cancelled one.
    await expect(kit.openFile({ filters: [] }, seen)).rejects.toThrow('gave no answer')
  }
})
