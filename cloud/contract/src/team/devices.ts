/*
 * Describes a computer bound to a user as the cloud's interface sends it, with the list of them
 * and the two ids that name one user's device.
 */
import { z } from 'zod'
import { filledText, text } from '../common/fields'
import { isoTimeSchema, uuidSchema } from '../common/primitives'

export const deviceSchema = z.object({
  id: uuidSchema,
  name: text(1, 60),
  os: filledText,
  appVersion: filledText,
  boundAt: isoTimeSchema,
  lastSeenAt: isoTimeSchema,
  /** It is the computer that asks. */
  isCurrent: z.boolean(),
})
export type Device = z.infer<typeof deviceSchema>

export const deviceListSchema = z.array(deviceSchema)
export const userDeviceParamsSchema = z.object({ userId: uuidSchema, deviceId: uuidSchema })
