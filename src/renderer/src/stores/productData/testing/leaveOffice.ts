/*
 * Copies the product status and rows while the office's `api` is in place, then lets a test swap
 * the global `api` between one that answers from that copy and the original.
 */
import { vi } from 'vitest'
import type { ProductQuery } from '@bridge/dataSourceRecords'

const AWAY = { ok: false, failure: { code: 'OFFLINE', message: '' } } as const

export type Laptop = Awaited<ReturnType<typeof packLaptop>>

/** A computer that leaves the office now: whatever happens there, its product data stays as it is. */
export async function packLaptop() {
  const office = api
  const status = { ...(await api.dataSource.getStatus()), offline: true }
  const { rows } = await api.dataSource.queryRows({ limit: 2000 })
  const dataSource: typeof api.dataSource = {
    ...office.dataSource,
    getStatus: async () => status,
    queryRows: async ({ recent, offset = 0 }: ProductQuery) => {
      // Only `recent` and `offset` count here: of 5 rows, offset 3 gives the last 2 with total 5.
      const known = recent ? [] : rows
      return { rows: known.slice(offset), total: known.length }
    },
    checkUpdate: async () => AWAY,
    syncNow: async () => AWAY,
  }
  return {
    status,
    rows,
    sitDown: () => vi.stubGlobal('api', { ...office, dataSource }),
    goBack: () => vi.stubGlobal('api', office),
  }
}
