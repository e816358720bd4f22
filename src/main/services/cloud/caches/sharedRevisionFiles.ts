/*
 * Turns one revision of a shared package into files and back. Writing takes two calls, writeTexts
 * and then writeManifest, because the manifest marks the revision complete. It is stored without
 * the files' addresses and expiry times, and reading demands that same reduced form. Images and
 * ownership are left to the caller.
 */
import { mkdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { z } from 'zod'
import type { CachedDistributionManifest } from '@bridge/cloud/contentRecords'
import {
  distributionPackageManifestSchema,
  MAX_DISTRIBUTION_TEMPLATES,
  type DistributionPackageManifest,
} from '@contract/index'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { readJsonFile, writeJsonFile } from '../storage/stateFiles'
import {
  assertSharedTexts,
  REVISION_FILES,
  unsignedFiles,
  withoutUrl,
  type SharedTexts,
} from './packageContent'
import { clearPackage } from './packageFolder'

export interface CachedSharedPackage extends SharedTexts {
  manifest: CachedDistributionManifest
  workingCopyPath: string
  /**
   * Null when there is no usable working copy; the path is given either way.
   */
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

/** Whatever an earlier write or a damage left goes first. */
export async function writeTexts(folder: string, texts: SharedTexts): Promise<void> {
  // This removes the manifest before anything else, so the revision counts as incomplete during
  // the whole write. A working copy stays, but an otherwise empty folder goes too, which is why it
  // is made again below.
  await clearPackage(folder)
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
  // The later spreads replace the signed entries of the first. Extra templates are taken out
  // beforehand because unsignedFiles does not cover them. When absent they stay absent, as the
  // stored schema refuses an empty list.
  const stored = {
    ...manifest,
    ...unsignedFiles(manifest),
    ...(extraTemplates && { extraTemplates: extraTemplates.map(withoutUrl) }),
  }
  await writeJsonFile(join(folder, REVISION_FILES.manifest), stored)
  return stored
}

/** Fails unless every text is the one that the manifest promises. */
export async function readRevision(
  folder: string,
): Promise<SharedTexts & Pick<CachedSharedPackage, 'manifest'>> {
  const [stored, templateText, datasetText] = await Promise.all([
    readJsonFile(join(folder, REVISION_FILES.manifest)),
    readFile(join(folder, REVISION_FILES.template), 'utf8'),
    readFile(join(folder, REVISION_FILES.dataset), 'utf8'),
  ])
  const manifest = storedManifestSchema.parse(stored)
  // The manifest decides how many files are read, not the folder: two entries mean template-1 and
  // template-2, and if either is missing the read fails.
  const extraTemplateTexts = await Promise.all(
    (manifest.extraTemplates ?? []).map((_, index) =>
      readFile(extraTemplatePath(folder, index), 'utf8'),
    ),
  )
  const texts = { templateText, extraTemplateTexts, datasetText }
  assertSharedTexts(manifest, texts)
  return { manifest, ...texts }
}

/**
 * Numbers start at 1, so index 0 gives "template-1.bvkt.json", apart from the main template's
 * file. Writing and reading both depend on this name.
 */
function extraTemplatePath(folder: string, index: number): string {
  return join(folder, `template-${index + 1}.bvkt.json`)
}
