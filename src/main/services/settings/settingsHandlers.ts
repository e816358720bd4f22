import { withoutCloudPaths } from '../cloud/fileGuards'
import { assertString } from '../requests/argumentChecks'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { SettingsStore } from './settingsStore'

interface SettingsHandlerServices {
  settings: SettingsStore
  senders: SenderRules
}

export function registerSettingsHandlers(
  registry: RequestRegistry,
  { settings, senders }: SettingsHandlerServices,
): void {
  registry.handle('store:get', async (sender, key) => {
    senders.assertMainOrPreview(sender)
    assertString(key, 'key')
    const value = settings.get(key)
    if (key === 'recentFiles') return withoutForeignFiles(value)
    if (key === 'lastOpenedFile' && typeof value === 'string') {
      const [path = null] = await withoutCloudPaths([value])
      return path
    }
    return value
  })

  registry.handle('store:set', async (sender, key, value) => {
    senders.assertMainOrPreview(sender)
    assertString(key, 'key')
    settings.set(key, key === 'recentFiles' ? await withoutForeignFiles(value) : value)
  })
}

/** The list must not lead anybody to the files of another account. */
async function withoutForeignFiles(value: unknown): Promise<unknown> {
  if (!Array.isArray(value)) return value
  return withoutCloudPaths(value.filter((path) => typeof path === 'string'))
}
