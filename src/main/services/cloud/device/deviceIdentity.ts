import { hostname, release } from 'node:os'
import { sha256Of } from '@main/services/files/digest'

/** Never change it: to the service every computer would be a new one. */
const DEVICE_HASH_LABEL = 'velmora-device/v1:'

const SYSTEM_NAMES: Partial<Record<string, string>> = { win32: 'Windows', darwin: 'macOS' }

/** How the service knows this computer. */
export function createDeviceIdentity(readIdentity: () => Promise<string>) {
  let hash: Promise<string> | null = null

  /** Reading the identity is slow, and every refresh of a token asks. */
  function readDeviceHash(): Promise<string> {
    hash ??= readIdentity().then(
      (identity) => sha256Of(DEVICE_HASH_LABEL + sha256Of(identity)),
      (error: unknown) => {
        hash = null
        throw error
      },
    )
    return hash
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
