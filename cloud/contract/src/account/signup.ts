/*
 * Defines the two steps of opening a team: asking for an SMS code, then signing up with that code,
 * the team's data and its first administrator.
 */
import { z } from 'zod'
import { count, filledText, text, trimmedText } from '../common/fields'
import { isoTimeSchema } from '../common/primitives'

/**
 * Eleven bare digits: a country code, spaces or hyphens are refused.
 */
export const mainlandPhoneSchema = z
  .string()
  .regex(/^1[3-9]\d{9}$/, '手机号必须是 11 位中国大陆手机号')
export const smsVerificationCodeSchema = z.string().regex(/^\d{6}$/, '验证码是 6 位数字')
export const smsPurposeSchema = z.enum(['signup'])
/**
 * Three to 16 characters without a hyphen, so the first hyphen in a login name ends the team code.
 */
export const signupTeamCodeSchema = z.string().regex(/^[a-z][a-z0-9]{2,15}$/)
/** What follows the team code and the hyphen in a login name. */
export const localNameSchema = z.string().regex(/^[a-z0-9_]{2,20}$/)
export const signupAdminNameSchema = localNameSchema

export const sendSmsCodeRequestSchema = z.strictObject({
  phone: mainlandPhoneSchema,
  purpose: smsPurposeSchema,
})

export const sendSmsCodeResponseSchema = z.object({
  expiresAt: isoTimeSchema,
  resendAfterSeconds: count,
})
export type SendSmsCodeResponse = z.infer<typeof sendSmsCodeResponseSchema>

/**
 * Names are trimmed before they are measured, so blanks alone fail; the password keeps its spaces.
 */
export const signupRequestSchema = z.strictObject({
  phone: mainlandPhoneSchema,
  code: smsVerificationCodeSchema,
  companyName: trimmedText(1, 60),
  teamCode: signupTeamCodeSchema,
  adminName: signupAdminNameSchema,
  adminDisplayName: trimmedText(1, 30),
  password: text(1, 200),
})
export type SignupRequest = z.infer<typeof signupRequestSchema>

export const signupResponseSchema = z.object({ loginName: filledText, teamName: filledText })
export type SignupResponse = z.infer<typeof signupResponseSchema>
