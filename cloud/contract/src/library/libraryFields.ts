/*
 * Building blocks shared by the template and dataset schemas, along with the limits on names, rows
 * and columns. An item points to its current version by number, and a change request states the
 * number it expects to find there. An edit here alters both families at once.
 */
import { z } from 'zod'
import {
  count,
  hasChange,
  note,
  NOTHING_TO_CHANGE,
  ordinal,
  ordinalFromText,
  text,
} from '../common/fields'
import {
  idParamsSchema,
  isoTimeSchema,
  queryBooleanSchema,
  sha256HexSchema,
  uuidSchema,
} from '../common/primitives'

/** What templates and datasets have in common. */

export const MAX_LIBRARY_NAME_LENGTH = 60
export const libraryName = text(1, MAX_LIBRARY_NAME_LENGTH)
/**
 * Also bounds the rows of a snapshot and of a print record, so the three move together.
 */
export const MAX_DATASET_ROWS = 20_000
export const MAX_DATASET_COLUMNS = 100
/** Millimetres. */
export const labelSizeFields = { width: z.number().positive(), height: z.number().positive() }

export const libraryItem = z.object({
  id: uuidSchema,
  name: libraryName,
  /** 0 while there is no version. */
  currentVersionNo: count,
  archivedAt: isoTimeSchema.nullable(),
  createdAt: isoTimeSchema,
  updatedAt: isoTimeSchema,
})

export const libraryVersion = z.object({
  id: uuidSchema,
  versionNo: ordinal,
  basedOnVersionNo: ordinal.nullable(),
  sha256: sha256HexSchema,
  note: note.nullable(),
  createdBy: uuidSchema,
  createdAt: isoTimeSchema,
})

export const libraryQuery = z.object({ includeArchived: queryBooleanSchema.optional() })
/**
 * Both fields are optional, but an empty object is refused because it changes nothing.
 */
export const libraryUpdate = z
  .object({ name: libraryName.optional(), archived: z.boolean().optional() })
  .refine(hasChange, NOTHING_TO_CHANGE)
/**
 * The number comes from the path as text, so it is converted while parsing.
 */
export const versionParams = idParamsSchema.extend({ no: ordinalFromText })
/** A number that is no longer the current one answers VERSION_CONFLICT. */
export const versionChange = z.object({ expectedCurrentVersionNo: count, note: note.optional() })
export const signedDownload = z.object({ url: z.url(), expiresAt: isoTimeSchema })
