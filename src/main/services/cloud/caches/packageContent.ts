import type { Unsigned } from '@bridge/cloud/contentRecords'
import { sha256Of } from '@main/services/files/digest'

/** The files of a cached revision. Their names are the same in both brands. */
export const REVISION_FILES = {
  /** Written last: a revision is complete exactly when it exists. */
  manifest: 'manifest.json',
  template: 'template.bvkt.json',
  dataset: 'dataset.json',
  workingCopy: 'working.bvkp',
} as const

/** What a manifest promises of one file. */
export interface ContentPromise {
  sha256: string
  size: number
}

export interface PackageAsset {
  sha256: string
  content: Uint8Array
}

type ContentLabel = '模板' | '资料' | '图片资源'

/** A text is measured in UTF-8. No package holds an empty file. */
export function matchesContent(
  { sha256, size }: ContentPromise,
  content: string | Uint8Array,
): boolean {
  const bytes = typeof content === 'string' ? Buffer.from(content) : content
  return size >= 1 && bytes.byteLength === size && sha256Of(bytes) === sha256
}

type Failure = new (message: string) => Error

export function assertContent(
  promise: ContentPromise,
  content: string | Uint8Array,
  label: ContentLabel,
  Failure: Failure = Error,
): void {
  if (!matchesContent(promise, content)) throw new Failure(`${label}内容完整性校验失败`)
}

export interface SharedTexts {
  templateText: string
  /** In the order of the manifest. */
  extraTemplateTexts: readonly string[]
  datasetText: string
}

export function assertSharedTexts(
  manifest: {
    template: ContentPromise
    extraTemplates?: ContentPromise[]
    dataset: ContentPromise
  },
  { templateText, extraTemplateTexts, datasetText }: SharedTexts,
  Failure: Failure = Error,
): void {
  const { template, extraTemplates = [], dataset } = manifest
  assertContent(template, templateText, '模板', Failure)
  if (extraTemplateTexts.length !== extraTemplates.length)
    throw new Failure('共享模板包缺少附加模板')
  extraTemplates.forEach((extra, index) =>
    assertContent(extra, extraTemplateTexts[index] ?? '', '模板', Failure),
  )
  assertContent(dataset, datasetText, '资料', Failure)
}

/** The supplied bytes of an asset that a manifest names, once they are known to be its own. */
export function requireAsset(
  promise: ContentPromise,
  supplied: readonly PackageAsset[],
  missing: string,
  Failure: Failure = Error,
): PackageAsset {
  const asset = supplied.find(({ sha256 }) => sha256 === promise.sha256)
  if (!asset) throw new Failure(missing)
  assertContent(promise, asset.content, '图片资源', Failure)
  return asset
}

interface Signed {
  url: string
  urlExpiresAt: string
}

/** The files that every manifest lists, as they are kept on the disk. */
export function unsignedFiles<
  Template extends Signed,
  Dataset extends Signed,
  Asset extends Signed,
>(manifest: { template: Template; dataset: Dataset; assets: readonly Asset[] }) {
  return {
    template: withoutUrl(manifest.template),
    dataset: withoutUrl(manifest.dataset),
    assets: manifest.assets.map(withoutUrl),
  }
}

export function withoutUrl<File extends Signed>(file: File): Unsigned<File> {
  const { url: _url, urlExpiresAt: _urlExpiresAt, ...kept } = file
  return kept
}
