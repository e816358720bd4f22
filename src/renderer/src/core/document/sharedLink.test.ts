/*
 * Runs `parseSharedLink` over both forms of a link and over near misses that each break one rule
 * of the exact form.
 */
import { expect, it } from 'vitest'
import { parseSharedLink } from './sharedLink'

/**
 * Upper and lower case are mixed on purpose: ids ignore case, while an account key takes lower
 * case only.
 */
const id = '0123abcd-4567-89ef-0123-456789ABCDEF'
const link = {
  version: 1,
  teamId: id,
  distributionId: id,
  linkedAt: '2026-02-28T23:59:59.12Z',
}

it.each([
  link,
  { ...link, accountKey: '0123456789abcdef' },
  { ...link, linkedAt: '2026-02-28T23:59:59Z' },
  { version: 1, keepLocal: true },
])('reads %j', (value) => {
  expect(parseSharedLink({ ...value })).toEqual(value)
})

// `Date` accepts hour 24 on 28 February, but it reads back as 2026-03-01T00:00:00, so the
// comparison with the text fails.
it.each([
  null,
  [link],
  { ...link, version: '1' },
  { ...link, accountKey: '0123456789ABCDEF' },
  { ...link, extra: 1 },
  { ...link, teamId: `${id} ` },
  { ...link, linkedAt: '2026-02-28T23:59:59' },
  { ...link, linkedAt: '2026-02-28T23:59:59.1234Z' },
  { ...link, linkedAt: '2026-02-30T10:00:00Z' },
  { ...link, linkedAt: '2026-02-28T24:00:00Z' },
  { ...link, keepLocal: true },
  { version: 1, keepLocal: true, extra: 1 },
  { version: 1, keepLocal: false },
])('takes %j for no link', (value) => {
  expect(parseSharedLink(value)).toBeNull()
})
