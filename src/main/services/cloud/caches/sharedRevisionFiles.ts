import { mkdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { z } from 'zod'
import type { CachedDistributionManifest } from '@bridge/cloud/contentRecords'
import {
  distributionPackageManifestSchema,
  MAX_DISTRIBUTION_TEMPLATES,
  type DistributionPackageManifest,
} from '@contract/index'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { exists, readJsonFile, readTextIfPresent, writeJsonFile } from '../storage/stateFiles'
import {
  assertSharedTexts,
  REVISION_FILES,
  unsignedFiles,
  withoutUrl,
  type SharedTexts,
} from './packageContent'

export interface CachedSharedPackage extends SharedTexts {
  manifest: CachedDistributionManifest
  workingCopyPath: string
  workingCopyText: string | null
}

const URL_FIELDS = { url: true, urlExpiresAt: true } as const
const signed = distributionPackageManifestSchema.shape

/** As strict as the contract's: an entry that still holds its address is refused. */
const storedManifestSchema = distributionPackageManifestSchema.extend({
  template: signed.template.omit(URL_FIELDS),
  extraTemplates: z
    .array(signed.template.omit(URL_FIELDS))
    .min(1)
    .max(MAX_DISTRIBUTION_TEMPLATES - 1)
    .optional(),
  dataset: signed.dataset.omit(URL_FIELDS),
  assets: z.array(signed.assets.element.omit(URL_FIELDS)),
})

export function isComplete(folder: string): Promise<boolean> {
  return exists(join(folder, REVISION_FILES.manifest))
}

export function removeFolder(folder: string): Promise<void> {
  return rm(folder, { recursive: true, force: true })
}

/** What an interrupted write left goes first; the working copy of a complete revision stays. */
export async function writeTexts(folder: string, texts: SharedTexts): Promise<void> {
  if (!(await isComplete(folder))) await removeFolder(folder)
  await mkdir(folder, { recursive: true })
  await writeFileAtomically(join(folder, REVISION_FILES.template), texts.templateText)
  for (const [index, text] of texts.extraTemplateTexts.entries()) {
    await writeFileAtomically(extraTemplatePath(folder, index), text)
  }
  await writeFileAtomically(join(folder, REVISION_FILES.dataset), texts.datasetText)
}

export async function writeManifest(
  folder: string,
  { extraTemplates, ...manifest }: DistributionPackageManifest,
): Promise<CachedDistributionManifest> {
  const stored = {
    ...manifest,
    ...unsignedFiles(manifest),
    ...(extraTemplates && { extraTemplates: extraTemplates.map(withoutUrl) }),
  }
  await writeJsonFile(join(folder, REVISION_FILES.manifest), stored)
  return stored
}

/** Fails unless every text is the one that the manifest promises. */
export async function readRevision(folder: string): Promise<CachedSharedPackage> {
  const [stored, templateText, datasetText] = await Promise.all([
    readJsonFile(join(folder, REVISION_FILES.manifest)),
    readFile(join(folder, REVISION_FILES.template), 'utf8'),
    readFile(join(folder, REVISION_FILES.dataset), 'utf8'),
  ])
  const manifest = storedManifestSchema.parse(stored)
  const extraTemplateTexts = await Promise.all(
    (manifest.extraTemplates ?? []).map((_, index) =>
      readFile(extraTemplatePath(folder, index), 'utf8'),
    ),
  )
  const texts = { templateText, extraTemplateTexts, datasetText }
  assertSharedTexts(manifest, texts)
  const workingCopyPath = join(folder, REVISION_FILES.workingCopy)
  return {
    manifest,
    ...texts,
    workingCopyPath,
    workingCopyText: await readTextIfPresent(workingCopyPath),
  }
}

function extraTemplatePath(folder: string, index: number): string {
  return join(folder, `template-${index + 1}.bvkt.json`)
}
