import { appendFileSync } from 'node:fs'
import { it } from 'vitest'
import { seededRandom } from '@/testing/seededRandom'
import { workShift } from './shift'
import { useWorkplace } from './workplace'

// Now and then by hand: MINUTES=10 SEED=7 BRAND=norlune TRAIL=steps.txt npm test -- randomUse
// A seed gives the same gestures for as long as the program answers them at the same pace.
const totalMs = Number(process.env.MINUTES ?? 0.5) * 60_000
const seed = Number(process.env.SEED ?? 1)
const brand = process.env.BRAND === 'norlune' ? 'norlune' : 'brenvik'
const trailFile = process.env.TRAIL

const LOGINS = [null, 'brenvik-admin', 'brenvik-print', 'brenvik-admin', 'brenvik-design']
const LONGEST_SHIFT_MS = 60_000
/** Two starts and a save, on a busy computer. */
const CHANGE_OF_SHIFT_MS = 150_000
const REPORTED_STEPS = 40

const shiftCount = Math.max(2, Math.ceil(totalMs / LONGEST_SHIFT_MS))
const durationMs = totalMs / shiftCount

it.for(Array.from({ length: shiftCount }, (_, index) => index))(
  `stands random clicks, keys and drags (seed ${seed}, shift %i)`,
  { timeout: durationMs + CHANGE_OF_SHIFT_MS },
  async (index, { onTestFailed }) => {
    const loginName = LOGINS[index % LOGINS.length] ?? null
    const trail: string[] = []
    function note(step: string): void {
      trail.push(step)
      if (trailFile) appendFileSync(trailFile, `${index} ${step}\n`)
    }
    onTestFailed(() =>
      console.error(['The last steps:', ...trail.slice(-REPORTED_STEPS)].join('\n')),
    )

    const random = seededRandom(seed * 1000 + index)
    await workShift({ workplace: await useWorkplace(brand), random, loginName, durationMs, note })
  },
)
