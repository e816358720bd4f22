/*
 * Runs the PDF picker against a file that already exists.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { openProgram } from '../../testing/openProgram'

it('a name completed to that of an existing PDF replaces it only when the user says so', async () => {
  const run = openProgram()
  onTestFinished(run.end)
  const path = join(run.shell.app.dataFolder, '标签.pdf')
  writeFileSync(path, '')
  // The dialog answers a path without its ending, so it cannot itself have asked about the file
  // that the completed name hits.
  run.shell.dialogs.saveFile = async () => path.slice(0, -'.pdf'.length)
  const pick = () => run.program.export.pickPdfTarget(run.main, '标签')
  run.press(1)
  expect(await pick()).toBeNull()
  run.press(0)
  expect(await pick()).toBe(path)
})
