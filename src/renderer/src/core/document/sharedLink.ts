import { isRecord, type JsonRecord } from './jsonRecord'
import { SHARED_ID, type SharedLink } from './records'

const LINK_KEYS = ['version', 'teamId', 'distributionId', 'linkedAt', 'accountKey']
const ACCOUNT_KEY = /^[0-9a-f]{16}$/
const UTC_TIME = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(\.\d{1,3})?Z$/
const TO_SECONDS = 'YYYY-MM-DDThh:mm:ss'.length

/** A project's link in its exact form; anything else counts as no link. */
export function parseSharedLink(value: unknown): SharedLink | null {
  if (!isRecord(value) || value.version !== 1) return null
  if (value.keepLocal === true && Object.keys(value).length === 2) {
    return { version: 1, keepLocal: true }
  }
  return readDistributionLink(value)
}

/** The file holds nothing of its own; a file that was marked to stay local does. */
export function isPointer(link: SharedLink | null): boolean {
  return link !== null && !('keepLocal' in link)
}

function readDistributionLink(value: JsonRecord): SharedLink | null {
  if (Object.keys(value).some((key) => !LINK_KEYS.includes(key))) return null
  const { teamId, distributionId, linkedAt, accountKey } = value
  if (!isSharedId(teamId) || !isSharedId(distributionId) || !isUtcTime(linkedAt)) return null
  const link = { version: 1, teamId, distributionId, linkedAt } as const
  if (!Object.hasOwn(value, 'accountKey')) return link
  return typeof accountKey === 'string' && ACCOUNT_KEY.test(accountKey)
    ? { ...link, accountKey }
    : null
}

function isSharedId(value: unknown): value is string {
  return typeof value === 'string' && SHARED_ID.test(value)
}

function isUtcTime(value: unknown): value is string {
  if (typeof value !== 'string' || !UTC_TIME.test(value)) return false
  const time = new Date(value)
  // 30 February parses as a day in March: only a real time reads back the same.
  return (
    !Number.isNaN(time.getTime()) &&
    time.toISOString().slice(0, TO_SECONDS) === value.slice(0, TO_SECONDS)
  )
}
