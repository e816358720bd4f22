import { mkdirSync, readFileSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, parseJson, type JsonRecord } from '@/core/document/jsonRecord'
import { writeFileAtomicallySync } from '../files/atomicWrite'
import { systemCodeOf } from '../files/fileErrors'
import type { LogService } from '../log/logService'
import { isAllowedKey } from './settingsKeys'

const FILE_NAME = 'config.json'

/** Keys are dotted paths into one JSON object: "preferences" reads all preferences. */
export interface SettingsStore {
  get: (key: string) => unknown
  /** The value is on the disk when this returns. */
  set: (key: string, value: unknown) => void
}

/** Every read goes to the file: it is small, and a second copy could only differ from it. */
export function createSettingsStore(
  folder: () => string,
  log: Pick<LogService, 'warn'>,
): SettingsStore {
  const pathOf = () => join(folder(), FILE_NAME)

  return {
    get(key) {
      assertAllowedKey(key)
      return valueAt(readSettings(pathOf(), log), key.split('.'))
    },
    set(key, value) {
      assertAllowedKey(key)
      const settings = withValueAt(readSettings(pathOf(), log), key.split('.'), value)
      mkdirSync(folder(), { recursive: true })
      writeFileAtomicallySync(pathOf(), JSON.stringify(settings, null, 2))
    },
  }
}

/** For the time before there is a log: a damaged file is left for the store to find. */
export function peekSetting(folder: string, key: string): unknown {
  const text = readIfPresent(join(folder, FILE_NAME))
  return valueAt(parseSettings(text ?? '') ?? {}, key.split('.'))
}

function assertAllowedKey(key: unknown): asserts key is string {
  if (!isAllowedKey(key)) throw new Error(`配置项 key 不在白名单内：${String(key)}`)
}

/**
 * A file that cannot be read fails the call: taking it for empty would wipe every setting with
 * the next write. One that can be read but makes no sense is set aside, whole.
 */
function readSettings(path: string, log: Pick<LogService, 'warn'>): JsonRecord {
  const text = readIfPresent(path)
  if (text === null) return {}
  const settings = parseSettings(text)
  if (settings) return settings
  const asidePath = `${path}.damaged-${Date.now()}`
  renameSync(path, asidePath)
  log.warn('配置文件已损坏，已另存并重新开始', { file: asidePath })
  return {}
}

function readIfPresent(path: string): string | null {
  try {
    return readFileSync(path, 'utf8')
  } catch (error) {
    if (systemCodeOf(error) === 'ENOENT') return null
    throw error
  }
}

function parseSettings(text: string): JsonRecord | null {
  const settings = parseJson(text)
  return isRecord(settings) ? settings : null
}

function valueAt(settings: JsonRecord, segments: readonly string[]): unknown {
  return segments.reduce<unknown>(
    (value, segment) =>
      isRecord(value) && Object.hasOwn(value, segment) ? value[segment] : undefined,
    settings,
  )
}

function withValueAt(
  settings: JsonRecord,
  [segment = '', ...deeper]: readonly string[],
  value: unknown,
): JsonRecord {
  if (deeper.length === 0) return { ...settings, [segment]: value }
  const inner = Object.hasOwn(settings, segment) ? settings[segment] : {}
  return { ...settings, [segment]: withValueAt(isRecord(inner) ? inner : {}, deeper, value) }
}
