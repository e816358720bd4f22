import { expect, it } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import { scratchFolder } from '@/testing/scratchFolder'
import { createJobJournal } from './jobJournal'

it('is read while jobs are settled', async () => {
  const folder = scratchFolder()
  const journal = createJobJournal(() => folder, { error() {} })
  const jobIds = Array.from({ length: 50 }, (_, index) => `job-${index}`)
  const home = { path: null, createdAt: '', cloud: null }
  const notes = { loadId: '', home, submittedPieces: 1, notedAt: '2026-01-01' }
  for (const jobId of jobIds) await journal.open({ ...jobResult, jobId }, notes)
  const reading = journal.entries()
  const settling = jobIds.map((jobId) => journal.settle(jobId, { isSaved: true, isReported: true }))
  const reports = (await reading).map(({ jobId }) => journal.reportsOf(jobId))
  await Promise.all([...settling, ...reports])
  expect(await journal.entries()).toEqual([])
})
