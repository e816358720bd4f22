import type { Guards } from '../cloud/fileGuards'
import type { Cloud } from '../cloud/openCloud'
import { assertString } from '../requests/argumentChecks'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import { setLastOpenedFile } from './lastOpenedFile'
import type { SettingsStore } from './settingsStore'

interface SettingsHandlerServices {
  settings: SettingsStore
  guards: Guards
  senders: SenderRules
  cloud: () => Promise<Pick<Cloud, 'liveClient'>>
}

export function registerSettingsHandlers(
  registry: RequestRegistry,
  { settings, guards, senders, cloud }: SettingsHandlerServices,
): void {
  /** The list must not lead anybody to the files of another account. */
  async function withoutForeignFiles(value: unknown): Promise<unknown> {
    if (!Array.isArray(value)) return value
    return guards.withoutCloudPaths(value.filter((path) => typeof path === 'string'))
  }

  registry.handle('store:get', async (sender, key) => {
    senders.assertMainOrPreview(sender)
    assertString(key, 'key')
    const value = settings.get(key)
    if (key === 'recentFiles') return withoutForeignFiles(value)
    if (key !== 'lastOpenedFile') return value
    const ofAccount = await (await cloud()).liveClient?.scopedLastOpenedFile()
    if (ofAccount) return ofAccount.value
    return typeof value === 'string'
      ? ((await guards.withoutCloudPaths([value]))[0] ?? null)
      : value
  })

  registry.handle('store:set', async (sender, key, value) => {
    senders.assertMainOrPreview(sender)
    assertString(key, 'key')
    if (key === 'lastOpenedFile' && (value === null || typeof value === 'string')) {
      await guards.localFiles.noteOpenFile(value)
      return setLastOpenedFile({ settings, cloud }, value)
    }
    settings.set(key, key === 'recentFiles' ? await withoutForeignFiles(value) : value)
  })
}
