/*
 * Starts the program again and again on one data folder, adds print records to both queues and
 * kills the process at a random moment. After each restart the queue files on disk are compared
 * with the ids whose enqueue call had answered ok. An id is noted only after that answer, so a
 * record whose answer the kill took may be on disk or not.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { sharedRecord, taskRecord } from '@main/services/cloud/testing/sampleRecords'
import { scratchFolder } from '@/testing/scratchFolder'
import { seededRandom } from '@/testing/seededRandom'
import { DEMO_ENV, printerFolder, signIn } from '../harness/demonstration'
import { useProgram } from '../harness/useProgram'

// Now and then by hand: KILLS=50 SEED=7 npx vitest run tests/cloud/demoKills.test.ts
const kills = Number(process.env.KILLS ?? 3)
const seed = Number(process.env.SEED ?? 1)
const ROUND_TIMEOUT_MS = 30_000
/** Several records are queued in this time: the plug is pulled at any step of one. */
const LONGEST_MOMENT_MS = 300
const MOST_RECORDS = 500

const QUEUES = [
  { file: 'queue.json', newRecord: () => taskRecord() },
  { file: 'shared-queue.json', newRecord: () => sharedRecord() },
]

it(
  'keeps every confirmed print record exactly once through hard kills',
  { timeout: (kills + 1) * ROUND_TIMEOUT_MS },
  async () => {
    const dataFolder = scratchFolder()
    const random = seededRandom(seed)
    const queues = QUEUES.map((queue) => ({ ...queue, confirmed: [] as string[] }))

    // With three kills this makes four rounds, 0 to 3: round 0 has nothing to compare yet, and
    // round 3 checks what the third kill left and stops.
    for (let round = 0; round <= kills; round++) {
      const program = useProgram({ dataFolder, env: DEMO_ENV })
      const page = await program.mainPage()
      await signIn(page, 'brenvik-print')
      for (const { file, confirmed } of round > 0 ? queues : []) {
        const { records } = JSON.parse(readFileSync(join(printerFolder(dataFolder), file), 'utf8'))
        const stored: string[] = records.map(({ id }: { id: string }) => id)
        // Filters the stored ids, not the confirmed ones, so an id stored twice makes the left
        // list longer and fails.
        expect(stored.filter((id) => confirmed.includes(id)).toSorted()).toEqual(
          confirmed.toSorted(),
        )
      }
      if (round === kills) break

      // One confirmed record for each queue first, so that even the shortest wait leaves something
      // to check.
      await Promise.all(queues.map((queue) => queueOne(page, queue)))
      // Each ends with the request that the kill cuts off.
      const printing = Promise.allSettled(
        queues
          .flatMap((queue) => [queue, queue])
          .map(async (queue) => {
            for (let count = 0; count < MOST_RECORDS; count++) await queueOne(page, queue)
          }),
      )
      await wait(random.below(LONGEST_MOMENT_MS))
      await program.killHard()
      // Calls still open at the kill reject. Waiting for them keeps a late push out of the next
      // comparison.
      await printing
    }
  },
)

async function queueOne(page: Page, queue: (typeof QUEUES)[number] & { confirmed: string[] }) {
  const record = queue.newRecord()
  const result = await page.evaluate((job) => api.cloud.enqueuePrintRecord(job), record)
  expect(result).toEqual({ ok: true })
  queue.confirmed.push(record.id)
}
