import { mkdir, readFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { z } from 'zod'
import { isRecord, parseJson } from '@/core/document/jsonRecord'
import type { ProductRow } from '@/core/productData/productColumns'
import { writeFileAtomically } from '@main/services/files/atomicWrite'

const textOrNull = z.string().nullable().catch(null)
const skus = z.array(z.string()).catch([])

const snapshotShape = z.object({
  schema: z.literal(1),
  baseUrl: z.string(),
  dataVersion: textOrNull,
  lastSyncedAt: textOrNull,
  latestUpdatedAt: textOrNull,
  resume: z.object({ updatedSince: textOrNull, cursor: z.string() }).nullable().catch(null),
  rows: z.array(z.unknown()).transform((rows) => rows.filter(isStoredRow)),
  recentSkus: skus,
  pendingRecentSkus: skus,
})

export type ProductSnapshot = z.infer<typeof snapshotShape>

/** The lower bound of a sync that stopped, and the first page that it had not fetched. */
export type SyncResumePoint = NonNullable<ProductSnapshot['resume']>

/** Null for a file that is missing, damaged or of another server: the next sync fetches all. */
export async function readSnapshot(path: string, baseUrl: string): Promise<ProductSnapshot | null> {
  const text = await readFile(path, 'utf8').catch(() => '')
  const { data } = snapshotShape.safeParse(parseJson(text))
  return data?.baseUrl === baseUrl ? data : null
}

export async function writeSnapshot(path: string, snapshot: ProductSnapshot): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  await writeFileAtomically(path, JSON.stringify(snapshot))
}

/** Each row was checked when it arrived. */
function isStoredRow(row: unknown): row is ProductRow {
  return isRecord(row) && typeof row.sku === 'string'
}
