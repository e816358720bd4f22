import { isRecord, parseJson } from '@/core/document/jsonRecord'

/** Lies in the feed's folder, beside the installer that it names. */
export const FEED_FILE = 'latest.json'

export interface UpdateFeed {
  version: string
  /** As the feed has them: unchecked. */
  releaseNotes?: unknown
  installer: { name: string; sizeBytes: number; sha512: string }
}

const VERSION = /^\d{1,9}\.\d{1,9}\.\d{1,9}$/
/** A bare name leads out of neither the feed's folder nor the one that it is saved in. */
const INSTALLER_NAME = /^\w[\w.-]{0,120}\.exe$/
const SHA512_IN_HEX = /^[\da-f]{128}$/

export function parseUpdateFeed(text: string): UpdateFeed {
  const feed = parseJson(text)
  if (!isRecord(feed) || !isRecord(feed.installer) || !isVersion(feed.version)) {
    throw new Error('更新信息的格式不对')
  }
  const { name, sizeBytes, sha512 } = feed.installer
  if (!matches(name, INSTALLER_NAME)) throw new Error('安装包不在更新地址之下')
  const isSize = typeof sizeBytes === 'number' && Number.isSafeInteger(sizeBytes) && sizeBytes > 0
  if (!isSize || !matches(sha512, SHA512_IN_HEX)) throw new Error('安装包缺少大小或校验值')
  const { version, releaseNotes } = feed
  return { version, releaseNotes, installer: { name, sizeBytes, sha512 } }
}

/** Three numbers, as Windows wants them of a program's file. */
export function isVersion(value: unknown): value is string {
  return matches(value, VERSION)
}

export function isHigherVersion(offered: string, running: string): boolean {
  return offered.localeCompare(running, 'en', { numeric: true }) > 0
}

function matches(value: unknown, pattern: RegExp): value is string {
  return typeof value === 'string' && pattern.test(value)
}
