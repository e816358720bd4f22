/*
 * Describes the request for a task's package and the manifest that answers it, built from the
 * package parts shared with printing.
 */
import { z } from 'zod'
import { count, ordinal, ordinalFromText, publishedName } from '../common/fields'
import { isoTimeSchema, uuidSchema } from '../common/primitives'
import {
  packageAssetSchema,
  packageDatasetSchema,
  packageTemplateSchema,
} from '../printing/packageFiles'
import { printConfigSchema } from '../printing/printConfig'
import { PROTOCOL_VERSION } from '../protocol'
import { qtyModeSchema } from './tasks'

/** Without a revision it asks for the current one. */
export const taskPackageQuerySchema = z.object({ revision: ordinalFromText.optional() })

/**
 * The literal version makes a manifest of any other protocol version fail to parse, so raising
 * `PROTOCOL_VERSION` also shuts out manifests stored with the old one.
 */
export const taskPackageManifestSchema = z.object({
  protocolVersion: z.literal(PROTOCOL_VERSION),
  taskId: uuidSchema,
  teamId: uuidSchema,
  name: publishedName,
  revision: ordinal,
  qtyMode: qtyModeSchema,
  printConfig: printConfigSchema,
  plannedPieces: count.nullable(),
  template: packageTemplateSchema,
  dataset: packageDatasetSchema,
  assets: z.array(packageAssetSchema),
  issuedAt: isoTimeSchema,
})
export type TaskPackageManifest = z.infer<typeof taskPackageManifestSchema>
