/*
 * Describes the manifest of a distribution package and the query that asks for one. The manifest
 * joins one revision's content, meaning templates, dataset, assets and print settings, with a
 * grant stating which user it is for and what that user may do.
 */
import { z } from 'zod'
import { count, ordinal, ordinalFromText, publishedName } from '../common/fields'
import { isoTimeSchema, uuidSchema } from '../common/primitives'
import { labelSizeFields, MAX_DATASET_ROWS } from '../library/libraryFields'
import {
  packageAssetSchema,
  packageDatasetSchema,
  packageTemplateSchema,
} from '../printing/packageFiles'
import { printConfigSchema } from '../printing/printConfig'
import { PROTOCOL_VERSION } from '../protocol'
import { MAX_DISTRIBUTION_TEMPLATES } from './distributionViews'
import { recipientLimitsSchema } from './recipients'

/** Without a revision it asks for the current one. */
export const distributionPackageQuerySchema = z.strictObject({
  revision: ordinalFromText.optional(),
})

/**
 * `protocolVersion` must match exactly, so a manifest of another version fails to parse. At most
 * nine extra templates fit beside the main one, making ten. An empty `extraTemplates` list is
 * refused: the key has to be absent instead. A row count of 0 is accepted.
 */
export const distributionPackageManifestSchema = z.strictObject({
  protocolVersion: z.literal(PROTOCOL_VERSION),
  kind: z.literal('distribution'),
  distributionId: uuidSchema,
  teamId: uuidSchema,
  name: publishedName,
  revision: ordinal,
  printConfig: printConfigSchema,
  label: z.strictObject(labelSizeFields),
  rowCount: count.max(MAX_DATASET_ROWS),
  template: packageTemplateSchema.strict(),
  /** In the order of the templates in the project; left out when there are none. */
  extraTemplates: z
    .array(packageTemplateSchema.strict())
    .min(1)
    .max(MAX_DISTRIBUTION_TEMPLATES - 1)
    .optional(),
  dataset: packageDatasetSchema.strict(),
  assets: z.array(packageAssetSchema.strict()),
  grant: z.strictObject({
    userId: uuidSchema,
    limits: recipientLimitsSchema,
    permissionVersion: ordinal,
  }),
  issuedAt: isoTimeSchema,
})
export type DistributionPackageManifest = z.infer<typeof distributionPackageManifestSchema>
