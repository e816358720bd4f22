/*
 * Joins the cloud client to the desktop program. One function gathers the program's shell,
 * settings, windows and guards into the dependencies that the client is created with. The other
 * takes a client that already exists, ties it to the app's events and starts it, so creating a
 * client here does not yet start it.
 */
import { brand } from '@brands/registry'
import type { Program } from '@main/services/program'
import { createDeviceIdentity } from '../device/deviceIdentity'
import { readMachineIdentity } from '../device/machineIdentity'
import { guardMainWindowCopy } from '../guards/copyGuard'
import { resolveCloudConfig } from '../http/cloudConfig'
import { createCloudClient, type CloudClient } from './cloudClient'

/** The live client of the installed program. */
export function createDesktopCloudClient(program: Program): CloudClient {
  const { shell, log, settings, windows, guards } = program
  const { app } = shell
  const device = createDeviceIdentity(() => readMachineIdentity(app.dataFolder), log)
  return createCloudClient({
    config: resolveCloudConfig({ isPackaged: app.isPackaged, env: process.env }),
    fetch: shell.http.fetch,
    warmUp: shell.http.warmUp,
    dataFolder: app.dataFolder,
    appVersion: app.version,
    secretCodec: shell.secrets,
    // Wrapped so that the client can ask without knowing the version; the hash below needs no
    // argument and is handed over as it is.
    deviceInfo: () => device.readDeviceInfo(app.version),
    deviceHash: device.readDeviceHash,
    log,
    clipboard: shell.clipboard,
    settleWork: windows.settleWork,
    openFilePath: guards.localFiles.openFilePath,
    legacyLastOpenedFile: {
      // `null` is what stands for "no file" once the old setting is cleared.
      get: () => settings.get('lastOpenedFile'),
      clear: () => settings.set('lastOpenedFile', null),
    },
    sameTeamMultiAccount: brand.features.sameTeamMultiAccount,
    now: Date.now,
    random: Math.random,
  })
}

export function startLiveCloud(
  client: CloudClient,
  program: Pick<Program, 'shell' | 'log' | 'windows'>,
): void {
  const { app } = program.shell
  app.on('focusGained', () => client.setForeground(true))
  app.on('focusLost', () => client.setForeground(false))
  app.on('resume', client.handleResume)
  // Handed over bare, like `handleResume`, so both must work without `this`. The handlers are
  // attached before `start`, so a quit while the start is still running reaches the client too.
  app.on('beforeQuit', client.dispose)
  guardMainWindowCopy(client, program)
  // Not awaited: the caller goes on at once, and a failed start ends up in the log instead of as
  // an unhandled rejection.
  client.start().catch((error: unknown) => program.log.error('启动专业版云端失败', error))
}
