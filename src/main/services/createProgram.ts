/*
 * Wires the services of one start together. Log, settings, files, windows and guards are built
 * first, and the `program` object then gathers them along with autosave, updates, print jobs and
 * printing. The windows and the cloud need that object before it exists, so they reach it through
 * functions that run later.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { brand } from '@brands/registry'
import type { DesktopShell } from '@shell/desktopShell'
import { createAutosaveService } from './autosave/autosaveService'
import { createGuards } from './cloud/fileGuards'
import type { Cloud } from './cloud/openCloud'
import { createFileService } from './files/fileService'
import { createLogService } from './log/logService'
import { createPrinting } from './printing/createPrinting'
import { joinInThread } from './printing/export/joinInThread'
import { createPrintJobs } from './printJobs/printJobs'
import type { Program } from './program'
import { runInThread } from './runInThread'
import { setLastOpenedFile } from './settings/lastOpenedFile'
import { createSettingsStore } from './settings/settingsStore'
import type { OpenRequests } from './startup/openRequests'
import { createUpdateService } from './updates/updateService'
import { createAppWindows } from './windows/appWindows'
import { embeddedFontDirectory } from './windows/embeddedFontFaces'

/** Makes the services of one run and hands each what it needs. */
export function createProgram(
  shell: DesktopShell,
  openRequests: OpenRequests,
  programFolder: string,
): Program {
  const { app } = shell
  // Read anew at each call, while the guards below get the folder as it stands when they are made.
  const folder = () => app.dataFolder
  const log = createLogService({ folder })
  const settings = createSettingsStore(folder, log)
  const files = createFileService({ log, dialogs: shell.dialogs })
  // A packaged app ignores the environment variable, and an unset or empty one also ends as null.
  const page = {
    file: join(programFolder, 'pages', 'index.html'),
    developmentServer: (!app.isPackaged && process.env.VELMORA_PAGE_SERVER) || null,
  }
  const windows = createAppWindows({
    shell,
    settings,
    log,
    page,
    bridgeScript: readFileSync(join(programFolder, 'bridge.js'), 'utf8'),
    onProjectReady: openRequests.flushAssociatedOpenRequests,
    // `program` is a const declared further down: these callbacks may run only after it is
    // assigned, as an earlier read would throw.
    onMainPageGone: () => void program.autosave.writeLive(),
    async forgetFile() {
      // Its account may write the backup only while the file counts as open.
      await program.autosave.writeLive()
      await setLastOpenedFile(program, null)
    },
  })
  // The first call loads the cloud's code and opens it with the finished `program`. The promise is
  // stored at once, so callers that arrive while it loads share it instead of opening a second
  // cloud.
  let opened: Promise<Cloud> | undefined
  const cloud = () =>
    (opened ??= import('./cloud/openCloud').then(({ openCloud }) => openCloud(program)))
  const guards = createGuards({
    cloud,
    log,
    secrets: shell.secrets,
    dataFolder: app.dataFolder,
    desktopExtension: brand.features.sharedOntoDesktop ? brand.fileTypes.project.extension : null,
  })
  const program: Program = {
    shell,
    log,
    settings,
    files,
    autosave: createAutosaveService({ files, log, folder, guards }),
    windows,
    updates: createUpdateService({ shell, log, windows }),
    openRequests,
    cloud,
    guards,
    printJobs: createPrintJobs({ cloud, log, windows, folder }),
    ...createPrinting({
      shell,
      settings,
      log,
      fontDirectory: embeddedFontDirectory(page),
      joinPdfs: joinInThread(join(programFolder, 'joinPdfs.js')),
    }),
    updateBoundFile: runInThread(join(programFolder, 'updateBoundFile.js')),
  }
  return program
}
