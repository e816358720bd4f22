/*
 * Reads sheets piece by piece through the reader, against a small fake backend that counts its
 * openings and lets a test sign out. The tests show that one opening serves the pieces of a sheet,
 * and that a change of identity ends this.
 */
import { expect, it } from 'vitest'
import { toDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import { orderProject } from '@/testing/orderProject'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import { fail, ok } from '@bridge/cloud/cloudResult'
import { createSentSheetReader } from './sentSheet'

function openReader(rowCount: number) {
  const cells = Array.from({ length: rowCount }, (_, row) => [`款${row}`, '1', '2'])
  const snapshot = toDatasetSnapshot(orderProject(cells), { appVersion: '1', name: '表' })
  const manifest = { printConfig: { qtyColumnKey: 'C' } }
  // Looked up on each call, so a test can still change it after the reader has been made.
  const backend = { openings: 0, isSignedIn: true, changeIdentity: () => {} }
  const read = createSentSheetReader({
    // The reader subscribes when it is made, which puts its listener in place of the empty
    // function.
    onIdentityChanged: (listener: () => void) => (backend.changeIdentity = listener),
    distributions: {
      async openShared() {
        backend.openings++
        if (!backend.isSignedIn) return fail('NOT_LOGGED_IN')
        return ok({ manifest, datasetText: JSON.stringify(snapshot) })
      },
    },
  } as unknown as CloudApi)
  return { read, backend, sent: snapshot.sheet.rows }
}

it.each([
  { rowCount: 0, sizes: [0] },
  { rowCount: 6667, sizes: [6667] },
  { rowCount: 14_000, sizes: [6667, 6667, 666] },
])('hands $rowCount rows over from one opening', async ({ rowCount, sizes }) => {
  const { read, backend, sent } = openReader(rowCount)
  const pieces: unknown[][] = []
  for (let isLast = false; !isLast;) {
    // The rows received so far give the next first row: 0, then 6667, then 13,334 for 14,000 rows.
    const answer = await read('d', 1, pieces.flat().length)
    if (!answer.ok) throw new Error(answer.code)
    pieces.push(answer.value.rows)
    isLast = answer.value.isLast
  }
  expect([pieces.map(({ length }) => length), backend.openings]).toEqual([sizes, 1])
  expect(pieces.flat()).toEqual(sent)
})

it('keeps the rest of a sheet from the next identity', async () => {
  const { read, backend } = openReader(7000)
  await read('d', 1, 0)
  backend.isSignedIn = false
  backend.changeIdentity()
  // Of 7000 rows 333 are left over. They must not come from the first opening: the reader has to
  // open again, and then meets the signed-out backend.
  expect(await read('d', 1, 6667)).toEqual({ ok: false, code: 'NOT_LOGGED_IN' })
})
