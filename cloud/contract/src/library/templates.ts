/*
 * Request and response shapes for templates and their numbered versions, built on the same library
 * fields as datasets. The summary adds what can be told without opening the content: label size,
 * element count and the digests of the images used. Content goes in as text and comes out through
 * a signed download.
 */
import { z } from 'zod'
import { count, filledText, MIB, text } from '../common/fields'
import { idParamsSchema, sha256HexSchema, uuidSchema } from '../common/primitives'
import {
  labelSizeFields,
  libraryItem,
  libraryName,
  libraryQuery,
  libraryUpdate,
  libraryVersion,
  signedDownload,
  versionChange,
  versionParams,
} from './libraryFields'

export const templateSummarySchema = libraryItem
export type TemplateSummary = z.infer<typeof templateSummarySchema>

/**
 * The label is loose, so keys beyond width and height survive parsing, whereas the summary around
 * it strips unknown keys.
 */
export const templateVersionSummarySchema = libraryVersion.extend({
  templateId: uuidSchema,
  size: z
    .int()
    .min(1)
    .max(2 * MIB),
  schemaVersion: filledText,
  label: z.looseObject(labelSizeFields),
  elementCount: count.max(500),
  assetSha256s: z.array(sha256HexSchema),
})
export type TemplateVersionSummary = z.infer<typeof templateVersionSummarySchema>

/**
 * Named for the shorthand properties below: the name becomes the key in each response.
 */
const version = templateVersionSummarySchema

export const listTemplatesQuerySchema = libraryQuery
export const listTemplatesResponseSchema = z.object({ items: z.array(templateSummarySchema) })
export const createTemplateRequestSchema = z.object({ name: libraryName })
export const updateTemplateRequestSchema = libraryUpdate
export const templateResponseSchema = z.object({ template: templateSummarySchema })
export const templateIdParamsSchema = idParamsSchema
export const templateVersionParamsSchema = versionParams
export const listTemplateVersionsResponseSchema = z.object({ items: z.array(version) })
/** In UTF-16 code units. The text may be longer than a stored version, which has 2 MiB. */
export const MAX_TEMPLATE_TEXT_LENGTH = 3 * MIB
/**
 * For a template without versions the expected current number is 0, matching currentVersionNo in
 * the item.
 */
export const createTemplateVersionRequestSchema = versionChange.extend({
  content: text(1, MAX_TEMPLATE_TEXT_LENGTH),
})
export const createTemplateVersionResponseSchema = z.object({ version, unchanged: z.boolean() })
export const templateVersionDownloadResponseSchema = z.object({ version, download: signedDownload })
/**
 * The body carries no content and does not say which version to restore, only the expected current
 * number and an optional note.
 */
export const restoreTemplateVersionRequestSchema = versionChange
export const templateVersionResponseSchema = z.object({ version })
