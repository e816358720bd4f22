import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** No flag stops the browser from offering to translate our pages, or to store a password. */
const FIRST_PREFERENCES = { translate: { enabled: false }, credentials_enable_service: false }

/** From its first start on the browser keeps its preferences itself. */
export function prepareBrowserProfile(folder: string) {
  const preferences = join(folder, 'Default', 'Preferences')
  if (existsSync(preferences)) return
  mkdirSync(join(folder, 'Default'), { recursive: true })
  writeFileSync(preferences, JSON.stringify(FIRST_PREFERENCES))
}
