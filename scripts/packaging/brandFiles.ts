/*
 * Finds the files that a brand's configuration names, and collects what is wrong or missing before
 * packaging.
 */
import { existsSync, readFileSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { BrandConfig } from '@brands/brandConfig'
import { brandFaults } from '@brands/brandFitness'

const ROOT = fileURLToPath(new URL('../..', import.meta.url))
/** Holds what a brand names without a place in the source tree. */
const RESOURCE_FOLDER = 'brands/brenvik/assets'

export const sourcePath = (path: string) => resolve(ROOT, path)

/**
 * A path under brands/ is taken as it stands. Any other keeps just its file name: build/icon.ico
 * is looked for as icon.ico in RESOURCE_FOLDER.
 */
export function brandFile(path: string): string {
  return sourcePath(path.startsWith('brands/') ? path : `${RESOURCE_FOLDER}/${basename(path)}`)
}

/** What keeps a brand from being packaged, one line for each fault. */
export function packagingFaults(brand: BrandConfig): string[] {
  const named = [...Object.values(brand.icons), ...(brand.nsisInclude ? [brand.nsisInclude] : [])]
  const missing = named.filter((path) => !existsSync(brandFile(path)))
  const faults = [...brandFaults(brand, readSource), ...missing.map((path) => `${path} is missing`)]
  // Two icons may name the same file, which would otherwise be reported twice.
  return [...new Set(faults)]
}

/**
 * The file is read just when the brand has no list of notes; an empty list gives empty notes.
 */
export function releaseNotesOf({ releaseNotes }: BrandConfig): string {
  return releaseNotes?.join('\n') ?? readFileSync(brandFile('release-notes.txt'), 'utf8').trim()
}

function readSource(path: string): Uint8Array | null {
  return existsSync(sourcePath(path)) ? readFileSync(sourcePath(path)) : null
}
