import { it, vi } from 'vitest'
import { useSignedInClient } from '../cloud/useClient'
import { clientOffice } from './clientOffice'
import { followOrder } from './randomOrder'
import { openRealFactory } from './realFactory'
import { realOffice } from './realOffice'

vi.setConfig({ testTimeout: 3_600_000 })

const EVERY_WAY = (['brenvik', 'norlune'] as const).flatMap((brand) =>
  (['task', 'shared'] as const).flatMap((kind) =>
    (['dataset', 'blank'] as const).flatMap((qtyMode) =>
      (['cleared', 'kept'] as const).map((quantities) => ({ brand, kind, qtyMode, quantities })),
    ),
  ),
)
// More of them, with a second program as the office:
// OFFICE=real EVERY_WAY=. ORDERS=25 STEPS=26 TRAIL=steps.txt npx vitest run THIS_FILE
const wanted = new RegExp(
  process.env.EVERY_WAY ?? 'brenvik task blank kept|norlune shared dataset cleared',
)
const ORDERS = Number(process.env.ORDERS ?? 1)
const STEPS = Number(process.env.STEPS ?? 10)
const FIRST_SEED = Number(process.env.SEED ?? 4)

it.each(EVERY_WAY.filter((way) => wanted.test(Object.values(way).join(' '))))(
  'each revision is a new sheet, and the copies before it stay ($brand, $kind, $qtyMode, $quantities)',
  async ({ brand, kind, qtyMode, quantities }) => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const second = brand === 'norlune' ? brand : undefined
    const clearsQuantities = quantities === 'cleared'
    const factory = await openRealFactory(cloud, office, { brand: second, clearsQuantities })
    const openOffice = process.env.OFFICE
      ? await realOffice(cloud, office, second)
      : clientOffice(office)
    for (let seed = FIRST_SEED; seed < FIRST_SEED + ORDERS; seed++) {
      await followOrder(
        { openOffice, client: office, factory },
        { kind, qtyMode, seed, steps: STEPS },
      )
    }
  },
)
