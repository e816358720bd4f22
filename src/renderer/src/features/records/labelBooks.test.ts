import { afterEach, expect, it, onTestFailed, vi } from 'vitest'
import { seededRandom } from '@/testing/seededRandom'
import { followNumbers } from './testing/followNumbers'
import { openOffice } from './testing/openOffice'

vi.hoisted(() => vi.stubEnv('VELMORA_BRAND', 'norlune'))
afterEach(() => void vi.useRealTimers())

// Now and then by hand: SEED=2 SEEDS=20 STEPS=250 npx vitest run --project node labelBooks
const first = Number(process.env.SEED ?? 1)
const seeds = Array.from({ length: Number(process.env.SEEDS ?? 1) }, (_, index) => first + index)
const steps = Number(process.env.STEPS ?? 60)
const LAST_STEPS = 40

it.each(
  seeds.flatMap((seed) => [
    { seed, quantities: 'cleared', numbers: 'go on' } as const,
    { seed, quantities: 'kept', numbers: 'go on' } as const,
    { seed, quantities: 'kept', numbers: 'begin anew' } as const,
  ]),
)(
  'numbers garments while quantities are $quantities and numbers $numbers (seed $seed)',
  { timeout: 60_000 + steps * 1000 },
  async ({ seed, ...shopkeeping }) => {
    const trail: string[] = []
    onTestFailed(() => console.error(trail.slice(-LAST_STEPS).join('\n')))
    const note = (step: string) => trail.push(step)
    const shop = await followNumbers(shopkeeping, { random: seededRandom(seed), note })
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
