import { showErrorBox } from './app/errorBox'
import { systemFolders } from './app/systemFolders'
import type { ShellApp } from './desktopShell'

/** What it takes to report a failure and to end. */
export type BareApp = Pick<
  ShellApp,
  'version' | 'runtimeVersions' | 'folders' | 'dataFolder' | 'isReady' | 'showErrorBox' | 'exit'
>

/** Stands in until the shell exists, whose making can fail. */
export function createBareApp(version: string): BareApp {
  return {
    version,
    runtimeVersions: { shell: version, engine: '', script: process.versions.node },
    folders: systemFolders,
    dataFolder: '',
    isReady: () => false,
    showErrorBox,
    exit: (code) => process.exit(code),
  }
}
