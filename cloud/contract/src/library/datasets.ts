/*
 * Request and response shapes for datasets and their numbered versions, put together mostly from
 * the shared library fields. A new version is sent as text together with the version number the
 * sender believes is current. Answers carry a version summary, and the content itself is reached
 * through a signed download.
 */
import { z } from 'zod'
import { count, filledText, MIB, text } from '../common/fields'
import { idParamsSchema, uuidSchema } from '../common/primitives'
import {
  libraryItem,
  libraryName,
  libraryQuery,
  libraryUpdate,
  libraryVersion,
  MAX_DATASET_COLUMNS,
  MAX_DATASET_ROWS,
  signedDownload,
  versionChange,
  versionParams,
} from './libraryFields'

/** In UTF-16 code units, as `length` counts them. */
export const MAX_DATASET_TEXT_LENGTH = 12 * MIB

export const datasetColumnSchema = z.object({ key: filledText, name: z.string() })
export type DatasetColumn = z.infer<typeof datasetColumnSchema>

export const datasetSummarySchema = libraryItem
export type DatasetSummary = z.infer<typeof datasetSummarySchema>

/**
 * The size limit of 10 * MIB is lower than the 12 * MIB allowed for request text, so passing the
 * request schema does not prove that a text fits a stored version.
 */
export const datasetVersionSummarySchema = libraryVersion.extend({
  datasetId: uuidSchema,
  size: z
    .int()
    .min(1)
    .max(10 * MIB),
  rowCount: count.max(MAX_DATASET_ROWS),
  columnCount: count.max(MAX_DATASET_COLUMNS),
  columns: z.array(datasetColumnSchema).max(MAX_DATASET_COLUMNS),
})
export type DatasetVersionSummary = z.infer<typeof datasetVersionSummarySchema>

/**
 * The shorthand properties below take their key from this name, so renaming it would change the
 * responses.
 */
const version = datasetVersionSummarySchema

export const listDatasetsQuerySchema = libraryQuery
export const listDatasetsResponseSchema = z.object({ items: z.array(datasetSummarySchema) })
export const createDatasetRequestSchema = z.object({ name: libraryName })
export const updateDatasetRequestSchema = libraryUpdate
export const datasetResponseSchema = z.object({ dataset: datasetSummarySchema })
export const datasetIdParamsSchema = idParamsSchema
export const datasetVersionParamsSchema = versionParams
export const listDatasetVersionsResponseSchema = z.object({ items: z.array(version) })
export const createDatasetVersionRequestSchema = versionChange.extend({
  content: text(1, MAX_DATASET_TEXT_LENGTH),
})
/**
 * The version is required even when unchanged is true.
 */
export const createDatasetVersionResponseSchema = z.object({ version, unchanged: z.boolean() })
export const datasetVersionDownloadResponseSchema = z.object({ version, download: signedDownload })
export const restoreDatasetVersionRequestSchema = versionChange
export const datasetVersionResponseSchema = z.object({ version })
