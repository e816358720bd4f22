/*
 * Checks the order of versions and the walk along the migration steps, with step lists of its own
 * where the built-in one cannot fail.
 */
import { expect, it } from 'vitest'
import { compareVersions, migrate, type MigrationStep } from './migrate'

// The last pair differs by one in numbers of some forty digits, which ordinary floating point
// numbers could not tell apart.
it.each([
  ['1.10', '1.9', 1],
  ['1.9', '1.10', -1],
  ['01.1', '1.1', 0],
  ['0.0', '0.00', 0],
  ['2.0', '1.99', 1],
  [`1.${'9'.repeat(40)}`, `1.1${'0'.repeat(40)}`, -1],
])('compares %s with %s', (left, right, order) => {
  expect(compareVersions(left, right)).toBe(order)
})

// 1.01 equals 1.1 as a number, so no step runs and the spelling stays as it was.
it.each([
  { version: undefined, read: '1.1', versionTooNew: false },
  { version: '1.0', read: '1.1', versionTooNew: false },
  { version: '1.01', read: '1.01', versionTooNew: false },
  { version: '1.2', read: '1.2', versionTooNew: true },
])('reads version $version as $read', ({ version, read, versionTooNew }) => {
  const data = version === undefined ? {} : { version }
  expect(migrate(data)).toEqual({ data: { version: read }, versionTooNew })
})

/**
 * The third argument lets a step write another version than it promises.
 */
const step = (from: string, to: string, written = to): MigrationStep => ({
  from,
  to,
  transform: (data) => ({ ...data, version: written }),
})

// 1.00 equals 1.0 in the comparison but is refused, as a step is found by the exact text of its
// start.
it.each([
  { version: '0.9', message: 'version 0.9 没有可用的迁移路径' },
  { version: '1.00', message: 'version 1.00 没有可用的迁移路径' },
  { version: 1.1, message: 'version 必须是版本字符串' },
  { version: null, message: 'version 必须是版本字符串' },
  { version: '1', message: 'version 必须是主.次两段式版本字符串' },
  { version: 'v1.1', message: 'version 必须是主.次两段式版本字符串' },
  // A damaged file must not keep the program busy for minutes.
  { version: '0'.repeat(1_000_000), message: 'version 必须是主.次两段式版本字符串' },
  {
    version: '1.0',
    steps: [step('1.0', '1.2')],
    message: '迁移链必须逐级向前且不能越过目标版本',
  },
  {
    version: '1.0',
    steps: [step('1.0', '1.0')],
    message: '迁移链必须逐级向前且不能越过目标版本',
  },
  { version: '1.0', steps: [step('1.0', '1.1', '1.0')], message: '迁移函数未写入目标版本' },
])('refuses a version, case %#: $message', ({ version, steps, message }) => {
  expect(() => migrate({ version }, '1.1', steps)).toThrow(message)
})

it('never skips a version that has a step of its own', () => {
  // The first step would jump from 1.0 to 1.2 and pass by the one that starts at 1.1.
  const steps = [step('1.0', '1.2'), step('1.1', '1.2')]
  expect(() => migrate({ version: '1.0' }, '1.2', steps)).toThrow('迁移链不能跳过中间版本')
})
