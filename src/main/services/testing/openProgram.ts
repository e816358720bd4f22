import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
// The program loads it late; here that would count against the time of whichever test is first.
import '../cloud/openCloud'
import { updateBoundFile } from '@/core/productData/boundFileText'
import { createProgram } from '../createProgram'
import type { Program } from '../program'
import { registerHandlers } from '../requests/registerHandlers'
import { createOpenRequests } from '../startup/openRequests'
import { createScriptedDesktop } from './scriptedDesktop'
import type { ScriptedWindow } from './scriptedWindow'

/** The main process with its main and its preview window, on a scratch folder of its own. */
export function openProgram(
  outputs: Partial<Pick<Program, 'print' | 'export'>> = {},
  folder = mkdtempSync(join(tmpdir(), 'program-')),
) {
  writeFileSync(join(folder, 'bridge.js'), '')
  const desktop = createScriptedDesktop(folder)
  const openRequests = createOpenRequests(() => program.windows.getReadyMainWindow())
  const program: Program = {
    ...createProgram(desktop.shell, openRequests, folder),
    // There is no built thread in the folder.
    updateBoundFile: async (request) => updateBoundFile(request),
    ...outputs,
  }
  registerHandlers(program)
  program.windows.createMainWindow()
  program.windows.openPreviewWindow()
  const [main, preview] = desktop.windows as [ScriptedWindow, ScriptedWindow]

  return {
    ...desktop,
    program,
    main,
    preview,
    logged: () => program.log.readRecent().map(({ message }) => message),
    end() {
      desktop.windows.forEach((window) => window.destroy())
      rmSync(folder, { recursive: true, force: true })
    },
  }
}
