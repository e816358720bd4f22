import { afterEach, expect, it, onTestFailed, vi } from 'vitest'
import { seededRandom } from '@/testing/seededRandom'
import { followLots } from './testing/followLots'
import { openOffice } from './testing/openOffice'

vi.hoisted(() => vi.stubEnv('VELMORA_BRAND', 'norlune'))
afterEach(() => void vi.useRealTimers())

// Now and then by hand: SEED=2 SEEDS=20 STEPS=250 npx vitest run --project node labelBooks
const first = Number(process.env.SEED ?? 1)
const seeds = Array.from({ length: Number(process.env.SEEDS ?? 1) }, (_, index) => first + index)
const steps = Number(process.env.STEPS ?? 60)
const LAST_STEPS = 40

it.each(seeds)(
  'numbers each label once over the days (seed %i)',
  { timeout: 60_000 + steps * 1000 },
  async (seed) => {
    const trail: string[] = []
    onTestFailed(() => console.error(trail.slice(-LAST_STEPS).join('\n')))
    const shop = await followLots(seededRandom(seed), (step) => trail.push(step))
    const office = await openOffice(seededRandom(seed))
    await office.compare(shop.booked())
    const random = seededRandom(seed)
    for (let step = 0; step < steps; step++) {
      await random.pick(shop.steps)()
      await shop.compare()
      await office.compare(shop.booked())
    }
    expect(trail.length).toBeGreaterThan(0)
  },
)
