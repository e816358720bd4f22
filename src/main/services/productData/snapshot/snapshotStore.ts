import { isLater } from '@/core/productData/baseline'
import { PRODUCT_COLUMNS, type ProductRow } from '@/core/productData/productColumns'
import { productsBySku } from '@/core/productData/productDiff'
import type { ProductQuery, ProductQueryResult } from '@bridge/dataSourceRecords'
import type { ProductDataVersion, ProductRowChange } from '../api/wireShapes'
import { runQuery } from './productQuery'
import { readSnapshot, writeSnapshot, type SyncResumePoint } from './snapshotFile'

export interface MergeCounts {
  added: number
  modified: number
  removed: number
}

interface MergeOptions {
  /** The changed products become recent ones. */
  readonly capture: boolean
  /** The next sync may ask for later changes only. */
  readonly movesBound: boolean
}

/** The local copy of the product data, which keeps it printable while the source is away. */
export class SnapshotStore {
  /** The version that the last completed sync brought. */
  dataVersion: string | null = null
  lastSyncedAt: string | null = null
  /** The lower bound of the next sync. */
  latestUpdatedAt: string | null = null
  resume: SyncResumePoint | null = null

  private rows = new Map<string, ProductRow>()
  private sorted: ProductRow[] | null = null
  private recentSkus = new Set<string>()
  /** Changed by the sync under way; they become the recent ones when it completes. */
  private pendingRecentSkus = new Set<string>()

  constructor(
    readonly path: string,
    readonly baseUrl: string,
  ) {}

  get rowCount(): number {
    return this.rows.size
  }

  /** What the source changed before this time is all here. */
  get dataTime(): string | null {
    return this.resume ? this.resume.updatedSince : this.latestUpdatedAt
  }

  get needsSupplierBackfill(): boolean {
    return [...this.rows.values()].some(({ supplier }) => supplier === undefined)
  }

  /** A source that starts to name suppliers has not changed its rows for that: all must come again. */
  lacksSuppliersOf({ supplierAvailable }: ProductDataVersion): boolean {
    return supplierAvailable === true && this.needsSupplierBackfill
  }

  async load(): Promise<void> {
    const stored = await readSnapshot(this.path, this.baseUrl)
    if (!stored) return
    this.rows = productsBySku(stored.rows)
    this.sorted = null
    this.recentSkus = new Set(stored.recentSkus)
    this.pendingRecentSkus = new Set(stored.pendingRecentSkus)
    this.dataVersion = stored.dataVersion
    this.lastSyncedAt = stored.lastSyncedAt
    this.latestUpdatedAt = stored.latestUpdatedAt
    this.resume = stored.resume
  }

  /** One page in one step: a query never sees half of it. */
  apply(changes: readonly ProductRowChange[], { capture, movesBound }: MergeOptions): MergeCounts {
    const counts = { added: 0, modified: 0, removed: 0 }
    for (const { deleted, row } of changes) {
      if (movesBound) this.latestUpdatedAt = laterOf(this.latestUpdatedAt, row.updatedAt)
      if (deleted) {
        if (this.rows.delete(row.sku)) counts.removed++
        this.pendingRecentSkus.delete(row.sku)
        continue
      }
      const stored = this.get(row.sku)
      this.rows.set(row.sku, row)
      if (stored && sameFields(stored, row) && !hasOtherSupplier(stored, row)) continue
      counts[stored ? 'modified' : 'added']++
      if (capture) this.pendingRecentSkus.add(row.sku)
    }
    this.sorted = null
    return counts
  }

  /** The first sync makes nothing recent; one without news leaves the recent rows as they are. */
  complete(dataVersion: string, now: string, { removed }: Pick<MergeCounts, 'removed'>): void {
    const hasNews = removed > 0 || this.pendingRecentSkus.size > 0
    if (this.dataVersion !== null && hasNews) this.recentSkus = this.pendingRecentSkus
    this.pendingRecentSkus = new Set()
    this.dataVersion = dataVersion
    this.lastSyncedAt = now
    this.resume = null
  }

  save(): Promise<void> {
    return writeSnapshot(this.path, {
      schema: 1,
      baseUrl: this.baseUrl,
      dataVersion: this.dataVersion,
      lastSyncedAt: this.lastSyncedAt,
      latestUpdatedAt: this.latestUpdatedAt,
      resume: this.resume,
      rows: [...this.rows.values()],
      recentSkus: [...this.recentSkus],
      pendingRecentSkus: [...this.pendingRecentSkus],
    })
  }

  /** By style number, then SKU, and by code units: the same order on every computer. */
  ordered(): readonly ProductRow[] {
    this.sorted ??= [...this.rows.values()].toSorted(
      (a, b) => compare(a.fields.styleNo, b.fields.styleNo) || compare(a.sku, b.sku),
    )
    return this.sorted
  }

  get(sku: string): ProductRow | undefined {
    return this.rows.get(sku)
  }

  query(query: ProductQuery = {}): ProductQueryResult {
    return runQuery(this.ordered(), this.recentSkus, query)
  }
}

function laterOf(current: string | null, candidate: string): string {
  return current === null || isLater(candidate, current) ? candidate : current
}

function sameFields(a: ProductRow, b: ProductRow): boolean {
  return PRODUCT_COLUMNS.every(({ key }) => a.fields[key] === b.fields[key])
}

/** A supplier that is named for the first time is no change of the product. */
function hasOtherSupplier(a: ProductRow, b: ProductRow): boolean {
  return a.supplier !== undefined && b.supplier !== undefined && a.supplier !== b.supplier
}

function compare(a: string, b: string): number {
  return a < b ? -1 : Number(a > b)
}
