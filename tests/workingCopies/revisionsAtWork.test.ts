import { it, vi } from 'vitest'
import { useSignedInClient } from '../cloud/useClient'
import { followOrder } from './randomOrder'
import { openRealFactory } from './realFactory'

vi.setConfig({ testTimeout: 3_600_000 })

const EVERY_WAY = (['brenvik', 'norlune'] as const).flatMap((brand) =>
  (['task', 'shared'] as const).flatMap((kind) =>
    (['dataset', 'blank'] as const).map((qtyMode) => ({ brand, kind, qtyMode })),
  ),
)
// More of them: EVERY_WAY=. ORDERS=25 npx vitest run tests/workingCopies/revisionsAtWork.test.ts
const wanted = new RegExp(process.env.EVERY_WAY ?? 'brenvik task blank|norlune shared dataset')
const ORDERS = Number(process.env.ORDERS ?? 1)
const FIRST_SEED = Number(process.env.SEED ?? 3)

it.each(EVERY_WAY.filter((way) => wanted.test(Object.values(way).join(' '))))(
  'each garment gets its labels through all revisions ($brand, $kind, $qtyMode)',
  async ({ brand, kind, qtyMode }) => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const factory = await openRealFactory(cloud, office, brand === 'norlune' ? brand : undefined)
    for (let seed = FIRST_SEED; seed < FIRST_SEED + ORDERS; seed++) {
      await followOrder(office, factory, { kind, qtyMode, seed, steps: 12 })
    }
  },
)
