/*
 * Runs the cloud client inside the test's own process, against the service at a given address. One
 * data folder serves identity, secrets and stored work, while warnings, errors and events pile up
 * in arrays that the test holds by reference. A test can build the client alone and sign in
 * itself, or take the signed-in variant, which starts the service, logs in and then empties the
 * events, so that only later ones count.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import type {
  CloudIdentityChange,
  CloudSharedTemplateEvent,
  CloudTaskEvent,
} from '@bridge/cloud/cloudState'
import { createCloudClient } from '@main/services/cloud/client/cloudClient'
import type { CloudClientDeps } from '@main/services/cloud/client/cloudClientDeps'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { createDeviceIdentity } from '@main/services/cloud/device/deviceIdentity'
import { readMachineIdentity } from '@main/services/cloud/device/machineIdentity'
import { resolveCloudConfig } from '@main/services/cloud/http/cloudConfig'
import { createKeyFileSecrets } from '@shell/app/secrets'
import { signIn } from './cloudSteps'
import { useCloud } from './liveCloud'

export type TestClient = ReturnType<typeof useClient>

/** The live client in the test's own process. Give it the same data folder to start it again. */
export function useClient(cloud: { url: string }, deps: Partial<CloudClientDeps> = {}) {
  const dataFolder = deps.dataFolder ?? scratchFolder()
  const logged: string[] = []
  const note = (message: string) => void logged.push(message)
  // An object rather than a bare string, so that the default reader and clearer and the test all
  // work on the same `text`.
  const clipboard = { text: '' }
  const device = createDeviceIdentity(() => readMachineIdentity(dataFolder), { withhold() {} })
  const client = createCloudClient({
    config: resolveCloudConfig({ isPackaged: false, env: { VELMORA_CLOUD_URL: cloud.url } }),
    fetch,
    dataFolder,
    appVersion: '1.2.3',
    secretCodec: createKeyFileSecrets(() => dataFolder),
    deviceInfo: () => device.readDeviceInfo('1.2.3'),
    deviceHash: device.readDeviceHash,
    log: { info() {}, warn: note, error: note },
    clipboard: {
      readText: async () => clipboard.text,
      clear: async () => void (clipboard.text = ''),
    },
    settleWork: async () => {},
    openFilePath: () => null,
    sameTeamMultiAccount: false,
    now: Date.now,
    random: Math.random,
    ...deps,
  })
  // The hook belongs to the running test and fires even when that fails, so a client can be made
  // only inside a test.
  onTestFinished(client.dispose)
  const events: (CloudTaskEvent | CloudSharedTemplateEvent | CloudIdentityChange)[] = []
  for (const subscribe of [
    client.onTaskEvent,
    client.distributions.onSharedEvent,
    client.onIdentityChanged,
  ]) {
    // One array for all three sources keeps the events in the order of their arrival.
    subscribe((event) => events.push(event))
  }
  const printerFolder = join(dataFolder, 'cloud', MOCK_IDS.team, MOCK_IDS.printer)
  return { ...client, dataFolder, printerFolder, logged, events, clipboard }
}

/** A service of its own, and a client that is signed in to it and synced. */
export async function useSignedInClient(loginName: string, deps?: Partial<CloudClientDeps>) {
  const cloud = await useCloud()
  const client = useClient(cloud, deps)
  const accountKey = await signIn(client, cloud, loginName)
  // Emptied in place: the subscriptions push to this very array, and a new one would never fill.
  client.events.length = 0
  return { cloud, client, accountKey }
}

/** For `expect.poll` on a machine that is busy with other things. */
export const PATIENT = { timeout: 30_000 }

/**
 * Goes down through all subfolders and drops the folders themselves. `parentPath` is the folder
 * that directly holds the entry, so `b.txt` in `/d/a` comes out as `/d/a/b.txt` when asked for
 * `/d`. A missing folder throws.
 */
export function filesBelow(folder: string): string[] {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true })
  return entries
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
}
