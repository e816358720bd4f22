/*
 * Starts the main process. The order matters: the error handlers are in place before the shell is
 * built, so a failure while building it can already be caught.
 */
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { brand } from '@brands/registry'
import { createBareApp } from '@shell/bareApp'
import { createDesktopShell } from '@shell/createDesktopShell'
import { createFatalErrors } from './services/startup/fatalErrors'
import { startUp } from './services/startup/startUp'

/**
 * Only declared here; both values must exist by the time this module runs.
 */
declare const __APP_VERSION__: string
declare const __PACKAGED__: boolean

const fatalErrors = createFatalErrors(createBareApp(__APP_VERSION__))
fatalErrors.installHandlers()
fatalErrors.recordBootStep('进程启动')

const programFolder = dirname(fileURLToPath(import.meta.url))
const shell = createDesktopShell({
  isPackaged: __PACKAGED__,
  version: __APP_VERSION__,
  productName: brand.productName,
  windowClass: brand.executableName,
  dataFolderName: `velmora-dev-${brand.id}`,
  programFolder,
})
// Until this line the error handling has only the bare app to work with.
fatalErrors.useApp(shell.app)
// A failure reaches the handlers as a rejection that nobody caught.
void startUp(shell, fatalErrors, programFolder)
