/*
 * Brings a parsed document up to the target version, one step after another. Each step is looked
 * up by the version reached so far, checked, run, and checked again for the version it wrote. A
 * failure throws a validation error, so no half migrated document is returned.
 */
import { isRecord, type JsonRecord } from './jsonRecord'
import { CURRENT_VERSION } from './records'
import { ProjectValidationError } from './validateProject'

export interface MigrationStep {
  from: string
  to: string
  /** Must write `to` into the document. */
  transform: (data: JsonRecord) => JsonRecord
}

interface MigrationResult {
  data: JsonRecord
  versionTooNew: boolean
}

const FIRST_VERSION = '1.0'

const MIGRATIONS: readonly MigrationStep[] = [
  // What the older documents lack is supplied by the fill.
  { from: '1.0', to: '1.1', transform: (data) => ({ ...data, version: '1.1' }) },
]

/** A newer document is kept as it is and flagged, never refused. */
export function migrate(
  data: unknown,
  targetVersion: string = CURRENT_VERSION,
  steps: readonly MigrationStep[] = MIGRATIONS,
): MigrationResult {
  if (!isRecord(data)) throw new ProjectValidationError(['project 必须是对象'])
  // Only a missing version counts as the first one; null is refused in the next line.
  const version = data.version === undefined ? FIRST_VERSION : data.version
  if (typeof version !== 'string') throw new ProjectValidationError(['version 必须是版本字符串'])

  // The copy leaves the caller's document alone and gives the steps a version to read.
  let migrated: JsonRecord = { ...data, version }
  if (compareVersions(version, targetVersion) > 0) return { data: migrated, versionTooNew: true }
  // This ends because each step must lead to a higher version and none may pass the target.
  for (let current = version; compareVersions(current, targetVersion) < 0;) {
    const step = nextStep(current, targetVersion, steps)
    migrated = step.transform(migrated)
    if (migrated.version !== step.to) throw new ProjectValidationError(['迁移函数未写入目标版本'])
    current = step.to
  }
  return { data: migrated, versionTooNew: false }
}

function nextStep(
  current: string,
  targetVersion: string,
  steps: readonly MigrationStep[],
): MigrationStep {
  // Compares texts, not numbers: a document of version 1.00 finds no step from 1.0.
  const step = steps.find(({ from }) => from === current)
  if (!step) throw new ProjectValidationError([`version ${current} 没有可用的迁移路径`])
  if (compareVersions(step.to, current) <= 0 || compareVersions(step.to, targetVersion) > 0) {
    throw new ProjectValidationError(['迁移链必须逐级向前且不能越过目标版本'])
  }
  // A step from 1.0 to 1.2 is refused when another starts at 1.1, whose changes would be lost.
  const isSkipped = ({ from }: MigrationStep) =>
    compareVersions(from, current) > 0 && compareVersions(from, step.to) < 0
  if (steps.some(isSkipped)) throw new ProjectValidationError(['迁移链不能跳过中间版本'])
  return step
}

/** 1 when the left one is newer. The parts are whole numbers: 1.10 is newer than 1.9. */
export function compareVersions(left: string, right: string): -1 | 0 | 1 {
  const [leftMajor, leftMinor] = versionParts(left)
  const [rightMajor, rightMinor] = versionParts(right)
  // Equal major parts give 0, which is falsy, so the minor parts decide.
  return compareNumbers(leftMajor, rightMajor) || compareNumbers(leftMinor, rightMinor)
}

/**
 * The pattern takes digits only, so the conversion cannot fail. Big integers keep long parts
 * exact.
 */
function versionParts(version: string): [bigint, bigint] {
  const [, major, minor] = /^([0-9]+)\.([0-9]+)$/.exec(version) ?? []
  if (major === undefined || minor === undefined) {
    throw new ProjectValidationError(['version 必须是主.次两段式版本字符串'])
  }
  return [BigInt(major), BigInt(minor)]
}

function compareNumbers(left: bigint, right: bigint): -1 | 0 | 1 {
  if (left === right) return 0
  return left > right ? 1 : -1
}
