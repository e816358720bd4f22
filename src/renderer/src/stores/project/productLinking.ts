import { computed, onScopeDispose } from 'vue'
import { LOST_COLUMN_KEY } from '@/core/document/columnKeys'
import { baselineEntry, type ProductBaseline } from '@/core/productData/baseline'
import { skusIn } from '@/core/productData/linkedColumns'
import { perProductColumn } from '@/core/productData/productColumns'
import {
  parseProductLink,
  PRODUCT_LINK_KEY,
  type ProductColumnKeys,
  type ProductLink,
} from '@/core/productData/productLink'
import type { MoveKey } from '@/stores/sheet/sheetContract'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ProjectContext } from './projectContext'

const NO_PRODUCTS = { scopeStyleNos: [], importScopes: undefined, baseline: {}, reprintSkus: [] }

/** The open project's link to the online product data. */
export function productLinking({ document: { extensions }, changes }: ProjectContext) {
  const sheet = useSheetStore()
  // Apart, so that the link stays the same object while other keys of the file change.
  const stored = computed(() => extensions.value[PRODUCT_LINK_KEY])
  // A new baseline object means that the sheet has taken products.
  let written: ProductLink | null = null
  const productLink = computed(() =>
    stored.value === written ? written : parseProductLink(stored.value),
  )

  function setProductLink(link: ProductLink | null): void {
    written = link
    const next = { ...extensions.value }
    if (link) next[PRODUCT_LINK_KEY] = link
    else delete next[PRODUCT_LINK_KEY]
    extensions.value = next
    changes.markDirty()
  }

  /** A key that stayed behind would have an update write product texts into another column. */
  function followerOfStep(): (moveKey: MoveKey) => void {
    // Only this brings back the key of a column that the step took away.
    let otherSide: ProductColumnKeys | null = null
    return (moveKey) => {
      const link = productLink.value
      if (!link) return
      const columnKeys =
        otherSide ?? perProductColumn(({ key }) => moveKey(link.columnKeys[key]) ?? LOST_COLUMN_KEY)
      otherSide = link.columnKeys
      setProductLink({ ...link, columnKeys })
    }
  }
  onScopeDispose(sheet.addColumnFollower(followerOfStep))

  /** A baseline that stayed behind would keep silent about the old prices that an undo brings back. */
  function baselineFollower(): () => void {
    let otherSide = productLink.value
    return () => {
      const link = productLink.value
      if (link && link.baseline !== otherSide?.baseline) {
        const { columnKeys } = link
        const next = otherSide ?? { ...link, ...NO_PRODUCTS }
        setProductLink({ ...next, columnKeys, baseline: withStayed(next.baseline, link) })
      }
      otherSide = link
    }
  }
  onScopeDispose(sheet.addStepFollower(baselineFollower))

  /** An update adds its new rows past the history: an undo leaves them in the sheet. */
  function withStayed(baseline: ProductBaseline, { columnKeys, baseline: now }: ProductLink) {
    const heldSkus = skusIn(sheet, columnKeys)
    const stayed = Object.entries(now).filter(
      ([sku]) => heldSkus.has(sku) && !baselineEntry(baseline, sku),
    )
    return stayed.length > 0 ? { ...baseline, ...Object.fromEntries(stayed) } : baseline
  }

  return { productLink, setProductLink }
}
