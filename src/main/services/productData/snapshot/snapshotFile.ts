import { mkdir, readFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { z } from 'zod'
import { isRecord, parseJson } from '@/core/document/jsonRecord'
import { PRODUCT_COLUMNS, type ProductRow } from '@/core/productData/productColumns'
import { writeFileAtomically } from '@main/services/files/atomicWrite'

const textOrNull = z.string().nullable().catch(null)
const skus = z.array(z.string()).catch([])

const resumeShape = z.object({
  updatedSince: z.string().nullable(),
  cursor: z.string(),
  dataVersion: z.string(),
})

const snapshotShape = z.object({
  schema: z.literal(1),
  baseUrl: z.string(),
  dataVersion: textOrNull,
  lastSyncedAt: textOrNull,
  latestUpdatedAt: textOrNull,
  resume: resumeShape.nullable(),
  rows: z.array(z.custom<ProductRow>(isStoredRow)),
  recentSkus: skus,
  pendingRecentSkus: skus,
})

/** What a damaged file still gives. */
const damagedShape = snapshotShape.extend({
  resume: z.unknown(),
  rows: z.array(z.unknown()),
})

export type ProductSnapshot = z.infer<typeof snapshotShape>

/** Where a sync stopped: its lower bound, the first page that it lacks, the version of its first. */
export type SyncResumePoint = z.infer<typeof resumeShape>

/** Null for a file that is missing, unreadable or of another server: the next sync fetches all. */
export async function readSnapshot(path: string, baseUrl: string): Promise<ProductSnapshot | null> {
  const stored = parseJson(await readFile(path, 'utf8').catch(() => ''))
  const data = snapshotShape.safeParse(stored).data ?? salvage(stored)
  return data?.baseUrl === baseUrl ? data : null
}

/**
 * The sound rows, as if no sync had ever been completed: the next one fetches everything, and until
 * then a lost row does not pass for a deleted product.
 */
function salvage(stored: unknown): ProductSnapshot | null {
  const { data } = damagedShape.safeParse(stored)
  if (!data) return null
  const rows = data.rows.filter(isStoredRow)
  const unsynced = { dataVersion: null, lastSyncedAt: null, latestUpdatedAt: null, resume: null }
  return { ...data, ...unsynced, rows }
}

export async function writeSnapshot(path: string, snapshot: ProductSnapshot): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  await writeFileAtomically(path, JSON.stringify(snapshot))
}

function isStoredRow(row: unknown): row is ProductRow {
  if (!isRecord(row) || !isRecord(row.fields)) return false
  const { sku, updatedAt, fields, retailPriceValue, supplier } = row
  return (
    typeof sku === 'string' &&
    sku === fields.sku &&
    typeof updatedAt === 'string' &&
    PRODUCT_COLUMNS.every(({ key }) => typeof fields[key] === 'string') &&
    (retailPriceValue === null || typeof retailPriceValue === 'string') &&
    (supplier === undefined || typeof supplier === 'string')
  )
}
