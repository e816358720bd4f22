/*
 * Describes the files of a package as signed downloads with their digest and size. Templates and
 * datasets share the versioned form and add their own id.
 */
import { z } from 'zod'
import { filledText, ordinal } from '../common/fields'
import { isoTimeSchema, sha256HexSchema, uuidSchema } from '../common/primitives'
import { assetContentTypeSchema } from '../library/assets'

/**
 * The digest belongs to the content, while the address is good only until urlExpiresAt. An empty
 * file is refused.
 */
const signedFile = z.object({
  sha256: sha256HexSchema,
  size: z.int().min(1),
  url: z.url(),
  urlExpiresAt: isoTimeSchema,
})

export const packageFileSchema = signedFile.extend({
  versionId: uuidSchema,
  versionNo: ordinal,
  name: filledText,
})
export type PackageFile = z.infer<typeof packageFileSchema>

export const packageTemplateSchema = packageFileSchema.extend({ templateId: uuidSchema })
export type PackageTemplate = z.infer<typeof packageTemplateSchema>

export const packageDatasetSchema = packageFileSchema.extend({ datasetId: uuidSchema })
export type PackageDataset = z.infer<typeof packageDatasetSchema>

/**
 * Extends the signed file directly, because an image has no version or name and is told apart by
 * its digest.
 */
export const packageAssetSchema = signedFile.extend({ contentType: assetContentTypeSchema })
export type PackageAsset = z.infer<typeof packageAssetSchema>
