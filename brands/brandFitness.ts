import type { BrandConfig } from './brandConfig'
import { brenvikBrand } from './brenvik/brand'
import { BRANDS } from './registry'

/** Stands in a brand's record for whatever is not decided yet. */
export const BRAND_PLACEHOLDER = '待定'

const DEFAULT_BRAND_NAME = 'Brenvik'

/** Answers a file of the source tree, or null when there is none. */
type ReadSource = (path: string) => Uint8Array | null

/** What keeps a brand from being packaged, one line for each fault. */
export function brandFaults(brand: BrandConfig, readSource: ReadSource): string[] {
  const { aboutLogo, icons } = brand
  const files = [
    ...brandRepoIconPaths(icons),
    ...(aboutLogo === null ? [] : [`src/renderer/public/${aboutLogo}`]),
  ]
  return [
    ...brandPlaceholderPaths(brand).map((path) => `${path} is not decided yet`),
    ...files.filter((path) => !readSource(path)).map((path) => `${path} is missing`),
    ...installerArtFaults(brand, readSource),
    ...(brand.id === brenvikBrand.id ? [] : foreignBrandFaults(brand)),
  ]
}

/** The dotted paths of all texts that still hold the placeholder. */
export function brandPlaceholderPaths(value: unknown, prefix = ''): string[] {
  return pathsOfTextsWith(BRAND_PLACEHOLDER, value, prefix)
}

/** The other icons lie in the build's resource folder, where the packaging looks for them. */
function brandRepoIconPaths(icons: Readonly<Record<string, string>>): string[] {
  return Object.values(icons).filter((path) => path.startsWith('brands/'))
}

function pathsOfTextsWith(part: string, value: unknown, prefix = ''): string[] {
  if (typeof value === 'string') return value.includes(part) ? [prefix] : []
  if (typeof value !== 'object' || value === null) return []
  return Object.entries(value).flatMap(([key, entry]) =>
    pathsOfTextsWith(part, entry, prefix === '' ? key : `${prefix}.${key}`),
  )
}

/** The installer wizard takes only bitmaps of exactly these forms. */
function installerArtFaults({ installerArt }: BrandConfig, readSource: ReadSource): string[] {
  if (!installerArt) return []
  const pictures = [
    { path: installerArt.sidebar, form: '164 × 314 × 24' },
    { path: installerArt.header, form: '150 × 57 × 24' },
  ]
  return pictures
    .filter(({ path, form }) => bitmapForm(readSource(path)) !== form)
    .map(({ path, form }) => `${path} is no bitmap of ${form} bits`)
}

const BITMAP_HEADER_BYTES = 30

/** Width, height and bits per pixel; null for anything but a BMP file. */
function bitmapForm(file: Uint8Array | null): string | null {
  if (!file || file.length < BITMAP_HEADER_BYTES) return null
  const header = new DataView(file.buffer, file.byteOffset, BITMAP_HEADER_BYTES)
  if (header.getUint16(0) !== 0x424d) return null
  const sides = [header.getInt32(18, true), header.getInt32(22, true)]
  return [...sides, header.getUint16(28, true)].join(' × ')
}

function foreignBrandFaults(brand: BrandConfig): string[] {
  const { releaseNotes, splash, updateFeed } = brand
  const isFeedFolder = updateFeed.feedUrl.startsWith('https://') && updateFeed.feedUrl.endsWith('/')
  const isLogoInlined = !splash || splash.logoDataUrl.startsWith('data:image/png;base64,')
  // Windows takes two names that differ in their capitals alone for one.
  const identities = new Set(identitiesOf(brand).map((identity) => identity.toLowerCase()))
  return [
    ...BRANDS.filter(({ id }) => id !== brand.id).flatMap((other) =>
      identitiesOf(other)
        .filter((identity) => identities.has(identity.toLowerCase()))
        .map((identity) => `${identity} belongs to ${other.id}`),
    ),
    ...pathsOfTextsWith(DEFAULT_BRAND_NAME, brand).map((path) => `${path} names the default brand`),
    ...(isFeedFolder ? [] : ['updateFeed.feedUrl is no HTTPS folder']),
    ...(isLogoInlined ? [] : ['splash.logoDataUrl is no inlined PNG']),
    ...(releaseNotes ? [] : ['releaseNotes is missing']),
  ]
}

/** All products can be installed on one computer, and none may take over what is another's. */
function identitiesOf(brand: BrandConfig): string[] {
  const { appId, executableName, userDataDirName, fileTypes, fileAssociationNames } = brand
  return [
    appId,
    executableName,
    userDataDirName,
    brand.updateFeed.feedUrl,
    ...Object.values(fileTypes).map(({ extension }) => `.${extension}`),
    ...Object.values(fileAssociationNames),
  ]
}
