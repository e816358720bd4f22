import type { BrandConfig } from './brandConfig'
import { brenvikBrand } from './brenvik/brand'
import { norluneBrand } from './norlune/brand'

declare const __BRAND_ID__: string | undefined

/** A new brand is a folder and its place here. */
export const BRANDS: readonly BrandConfig[] = [brenvikBrand, norluneBrand]
export const BRAND_IDS = BRANDS.map(({ id }) => id)

/** Never falls back: a misspelt id must not give an installer that carries the wrong name. */
export function brandById(id: string): BrandConfig {
  const found = BRANDS.find((each) => each.id === id)
  if (!found) throw new Error(`未知的品牌「${id}」，可选：${BRAND_IDS.join('、')}`)
  return found
}

/** A compiled program has its brand built in; scripts that load this file choose by environment. */
export function requestedBrandId(): string {
  if (typeof __BRAND_ID__ === 'string' && __BRAND_ID__ !== '') return __BRAND_ID__
  const { process } = globalThis as { process?: { env?: Record<string, string | undefined> } }
  return process?.env?.VELMORA_BRAND || brenvikBrand.id
}

export const brand: BrandConfig = brandById(requestedBrandId())
