import type { Cloud } from '../cloud/openCloud'
import type { SettingsStore } from './settingsStore'

interface LastFileKeepers {
  readonly settings: Pick<SettingsStore, 'set'>
  readonly cloud: () => Promise<Pick<Cloud, 'liveClient'>>
}

/** The next start opens it; null: none. Each account has its own. */
export async function setLastOpenedFile(
  { settings, cloud }: LastFileKeepers,
  path: string | null,
): Promise<void> {
  const isKeptForAccount = await (await cloud()).liveClient?.setScopedLastOpenedFile(path)
  if (!isKeptForAccount) settings.set('lastOpenedFile', path)
}
