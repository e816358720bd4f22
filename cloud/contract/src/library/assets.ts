import { z } from 'zod'
import { count, filledText, MIB } from '../common/fields'
import { isoTimeSchema, sha256HexSchema } from '../common/primitives'

export const assetContentTypeSchema = z.enum(['image/png', 'image/jpeg'])
export type AssetContentType = z.infer<typeof assetContentTypeSchema>

/** An image that templates use, stored once in a team under its digest. */
export const assetSchema = z.object({
  sha256: sha256HexSchema,
  size: count.max(5 * MIB),
  contentType: assetContentTypeSchema,
  createdAt: isoTimeSchema,
})
export type Asset = z.infer<typeof assetSchema>

/** Size and type are left open here, so that the service can refuse them with their own codes. */
export const assetUploadUrlRequestSchema = z.object({
  sha256: sha256HexSchema,
  size: z.int().min(1),
  contentType: filledText,
})
export type AssetUploadUrlRequest = z.infer<typeof assetUploadUrlRequestSchema>

export const uploadDescriptorSchema = z.object({
  url: z.url(),
  method: z.literal('PUT'),
  headers: z.record(z.string(), z.string()),
  expiresAt: isoTimeSchema,
})
export type UploadDescriptor = z.infer<typeof uploadDescriptorSchema>

export const assetUploadUrlResponseSchema = z.object({
  exists: z.boolean(),
  upload: uploadDescriptorSchema.optional(),
})
export const assetCommitRequestSchema = z.object({ sha256: sha256HexSchema })
export const assetResponseSchema = z.object({ asset: assetSchema })
export const assetDownloadUrlsRequestSchema = z.object({
  sha256s: z.array(sha256HexSchema).max(200),
})
export const assetDownloadUrlsResponseSchema = z.object({
  items: z.array(z.object({ sha256: sha256HexSchema, url: z.url(), expiresAt: isoTimeSchema })),
})

/** The token authorises the transfer: no bearer token goes with a signed address. */
export const fileTokenParamsSchema = z.object({ token: filledText })
export const fileUploadBodySchema = z.unknown()
