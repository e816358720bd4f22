import { hostname, release } from 'node:os'
import { sha256Of } from '@main/services/files/digest'
import type { LogService } from '@main/services/log/logService'

/** Never change it: to the service every computer would be a new one. */
const DEVICE_HASH_LABEL = 'velmora-device/v1:'

const SYSTEM_NAMES: Partial<Record<string, string>> = { win32: 'Windows', darwin: 'macOS' }

/** Shorter parts of an identity are words like "uuid", which any line may hold. */
const SHORTEST_CODE = 8

/** How the service knows this computer. The log goes to other people, and must not tell. */
export function createDeviceIdentity(
  readIdentity: () => Promise<string>,
  log: Pick<LogService, 'withhold'>,
) {
  let hash: Promise<string> | null = null

  /** Reading the identity is slow, and every refresh of a token asks. */
  function readDeviceHash(): Promise<string> {
    hash ??= readIdentity().then(hashOf, (error: unknown) => {
      hash = null
      throw error
    })
    return hash
  }

  function hashOf(identity: string): string {
    const deviceHash = sha256Of(DEVICE_HASH_LABEL + sha256Of(identity))
    const codes = identity.split(/[:|]/).filter((part) => part.length >= SHORTEST_CODE)
    for (const secret of [deviceHash, identity, ...codes]) log.withhold(secret)
    return deviceHash
  }

  async function readDeviceInfo(appVersion: string) {
    const system = SYSTEM_NAMES[process.platform] ?? process.platform
    return {
      hash: await readDeviceHash(),
      name: hostname().trim().slice(0, 60) || '未命名电脑',
      os: `${system} ${release()}`.trim().slice(0, 60),
      appVersion: appVersion.trim().slice(0, 20) || '0.0.0',
    }
  }

  return { readDeviceHash, readDeviceInfo }
}
