/*
 * Starts the demonstration backend from the app's folders and the process environment, and
 * connects it to the test harness if there is one. It hands back the backend together with a
 * function that derives printer facts from the backend's state. That state is asked for anew at
 * each call, so a login, logout or switch of account shows in the next answer.
 */
import type { CloudState } from '@bridge/cloud/cloudState'
import { openTestHarness } from '@shell/app/testHarness'
import type { ShellApp } from '@shell/desktopShell'
import { isRecord } from '@/core/document/jsonRecord'
import type { PrinterFacts } from '../guards/verdicts'
import type { Program } from '@main/services/program'
import { NO_SESSION } from '../printerPolicy'
import { cloudRootOf, userFolderOf } from '../storage/cloudFolders'
import { readMockNetwork, readMockPasswords } from './demoSettings'
import { createMockCloudBackend, type MockCloudBackend } from './mockCloudBackend'

/** The backend of a development run, as the environment describes it. */
export function openDemonstration(
  { shell: { app }, windows }: Pick<Program, 'shell' | 'windows'>,
  sameTeamMultiAccount: boolean,
) {
  const backend = createMockCloudBackend({
    userDataPath: app.dataFolder,
    appVersion: app.version,
    sameTeamMultiAccount,
    settleWork: windows.settleWork,
    ...readMockNetwork(process.env),
    ...readMockPasswords(process.env),
  })
  obeyTestHarness(app, backend)
  return {
    backend,
    printerFacts: async () => factsFromMockState(await backend.getState(), app.dataFolder),
  }
}

/** They never name the open content, so the demonstration blocks no print. */
function factsFromMockState({ session, identity }: CloudState, dataFolder: string): PrinterFacts {
  const cloudRoot = cloudRootOf(dataFolder)
  // Without a session the facts start from NO_SESSION, and the identity is set after the spread so
  // that it prevails. A local identity stays 'local'; any other kind becomes 'none'.
  if (!session)
    return { ...NO_SESSION, identity: identity.kind === 'local' ? 'local' : 'none', cloudRoot }
  // The cache folder is built from both team and user id, which keeps accounts apart under the
  // same cloud root.
  const { user, team, printPoint, permissions } = session
  return {
    identity: 'account',
    roleFacts: { role: user.role, printPoint },
    userCacheRoot: userFolderOf(cloudRoot, team.id, user.id),
    cloudRoot,
    permissions,
  }
}

/** No page can reach the switches: only a test that started this process. */
function obeyTestHarness(app: ShellApp, backend: MockCloudBackend): void {
  const harness = openTestHarness(app)
  // Without a harness nothing is listened to. Messages that are no record or lack the mockCloud
  // key are passed over without a reply.
  harness?.listen(async (message) => {
    if (!isRecord(message) || !('mockCloud' in message)) return
    const { mockCloud, value, id } = message
    // Only the boolean true switches the network off; the text 'true' would switch it on.
    if (mockCloud === 'setOffline') backend.setOffline(value === true)
    if (mockCloud === 'setDelay') backend.setDelay(Number(value))
    if (mockCloud === 'simulateBackgroundTask') backend.simulateBackgroundTask(String(value))
    // This step is awaited so that the 'done' reply, which repeats the sender's id, goes out after
    // the revocation has finished.
    if (mockCloud === 'simulateCurrentAccountRevoked') await backend.simulateCurrentAccountRevoked()
    harness.post({ kind: 'done', id })
  })
}
