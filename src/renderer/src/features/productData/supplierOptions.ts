import { productTexts } from '@/config/productTexts'

const collator = new Intl.Collator('zh-CN')

/** Each name once, in the order of a Chinese index. */
export function supplierOptionsOf(names: readonly string[]): { value: string; label: string }[] {
  return [...new Set(names)]
    .toSorted(collator.compare)
    .map((name) => ({ value: name, label: name || productTexts.blankSupplier }))
}
