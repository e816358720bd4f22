/*
 * Checks the brand records against the packaging rules, with the files they name read from the
 * tree itself. The first test holds every registered brand to an empty fault list, and the second
 * pins the default brand's identities as literals. The next two spoil copies of a sound brand and
 * compare whole lists, so the wording and order of the faults count too. The last covers the
 * search for undecided texts on its own.
 */
import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { brandFaults, brandPlaceholderPaths, BRAND_PLACEHOLDER } from './brandFitness'
import { brenvikBrand } from './brenvik/brand'
import { norluneBrand } from './norlune/brand'
import { BRAND_IDS, brandById } from './registry'

/**
 * Paths start at the folder above "brands/". A missing file gives null instead of an exception,
 * which is how brandFaults tells it from one that is there.
 */
function readSource(path: string): Uint8Array | null {
  const file = fileURLToPath(new URL(`../${path}`, import.meta.url))
  return existsSync(file) ? readFileSync(file) : null
}

// The id stands in the compared pair, so a failure shows the brand beside its faults.
it.each(BRAND_IDS)('%s can be packaged', (id) => {
  const brand = brandById(id)
  expect([brand.id, brandFaults(brand, readSource)]).toEqual([id, []])
})

it('the identities by which installed copies are upgraded never change', () => {
  const { appId, executableName, userDataDirName, fileTypes, fileAssociationNames } = brenvikBrand
  expect({ appId, executableName, userDataDirName, fileTypes, fileAssociationNames }).toEqual({
    appId: 'com.brenvik.velmora',
    executableName: 'Velmora',
    userDataDirName: 'velmora',
    fileTypes: {
      project: { extension: 'bvkp', description: 'Brenvik条码标签工程' },
      template: { extension: 'bvkt', description: 'Brenvik条码标签模板' },
    },
    fileAssociationNames: {
      project: 'BrenvikProjectDocument',
      template: 'BrenvikTemplateDocument',
    },
  })
})

// Each spoilt field breaks one rule. The sidebar picture passes in its own place, but as the
// header its 164 × 314 is not the required 150 × 57.
it('a brand that passes for the default one or is half done cannot be packaged', () => {
  const { installerArt, icons, splash } = norluneBrand
  const brand = {
    ...norluneBrand,
    appId: brenvikBrand.appId,
    fileTypes: { ...norluneBrand.fileTypes, template: brenvikBrand.fileTypes.template },
    icons: { ...icons, app: 'brands/norlune/assets/none.ico' },
    updateFeed: { ...norluneBrand.updateFeed, feedUrl: 'https://feed.invalid/latest' },
    splash: splash && { ...splash, logoDataUrl: 'logo.png' },
    installerArt: installerArt && { ...installerArt, header: installerArt.sidebar },
    releaseNotes: null,
    companyName: `公司${BRAND_PLACEHOLDER}`,
    aboutLogo: 'brand/none.png',
  }
  expect(brandFaults(brand, readSource)).toEqual([
    'companyName is not decided yet',
    'brands/norlune/assets/none.ico is missing',
    'src/renderer/public/brand/none.png is missing',
    'brands/norlune/assets/installer-sidebar.bmp is no bitmap of 150 × 57 × 24 bits',
    'com.brenvik.velmora belongs to brenvik',
    '.bvkt belongs to brenvik',
    'fileTypes.template.description names the default brand',
    'updateFeed.feedUrl is no HTTPS folder',
    'splash.logoDataUrl is no inlined PNG',
    'releaseNotes is missing',
  ])
})

// Under a new id the source brand counts as another one, so each shared identity is reported.
// "Norlune-Label" differs only in capitals and still collides; the message gives the owner's
// spelling, "norlune-label".
it('a copy of any other brand cannot be packaged', () => {
  const copy = { ...norluneBrand, id: 'copy', userDataDirName: 'Norlune-Label' }
  expect(brandFaults(copy, readSource)).toEqual([
    'cn.norlune.labelprint belongs to norlune',
    'NorluneLabel belongs to norlune',
    'norlune-label belongs to norlune',
    'https://label-downloads.norlune.invalid/ belongs to norlune',
    '.nrlp belongs to norlune',
    '.nrlt belongs to norlune',
    'NorluneProjectDocument belongs to norlune',
    'NorluneTemplateDocument belongs to norlune',
  ])
})

// A bare text has the empty path, and list entries are named by their index from 0.
it.each([
  { value: '待定', paths: [''] },
  { value: null, paths: [] },
  { value: 1, paths: [] },
  { value: { a: '待定', b: { c: 'x待定', d: 'ok' }, e: 1 }, paths: ['a', 'b.c'] },
  { value: { releaseNotes: ['ok', '待定'] }, paths: ['releaseNotes.1'] },
])('$value is undecided at $paths', ({ value, paths }) => {
  expect(brandPlaceholderPaths(value)).toEqual(paths)
})
