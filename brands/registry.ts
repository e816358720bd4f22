import type { BrandConfig } from './brandConfig'
import { brenvikBrand } from './brenvik/brand'
import { norluneBrand } from './norlune/brand'

declare const __BRAND_ID__: string | undefined

/** The first is the default. */
export const BRAND_IDS = ['brenvik', 'norlune'] as const
export type BrandId = (typeof BRAND_IDS)[number]

const BRANDS: Record<BrandId, BrandConfig> = { brenvik: brenvikBrand, norlune: norluneBrand }

export function isBrandId(value: string): value is BrandId {
  return (BRAND_IDS as readonly string[]).includes(value)
}

/** Never falls back: a misspelt id must not give an installer that carries the wrong name. */
export function brandById(id: string): BrandConfig {
  if (!isBrandId(id)) throw new Error(`未知的品牌「${id}」，可选：${BRAND_IDS.join('、')}`)
  return BRANDS[id]
}

/** A compiled program has its brand built in; scripts that load this file choose by environment. */
export function requestedBrandId(): string {
  if (typeof __BRAND_ID__ === 'string' && __BRAND_ID__ !== '') return __BRAND_ID__
  const { process } = globalThis as { process?: { env?: Record<string, string | undefined> } }
  return process?.env?.VELMORA_BRAND || BRAND_IDS[0]
}

export const brand: BrandConfig = brandById(requestedBrandId())
