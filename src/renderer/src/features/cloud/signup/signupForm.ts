import type { SignupRequest } from '@contract/index'
import { newPasswordProblem } from '@/core/cloudRules/newPassword'
import { signupTexts } from './signupTexts'

/** Everything as it was typed. */
export interface SignupForm {
  companyName: string
  displayName: string
  phone: string
  code: string
  teamCode: string
  adminName: string
  password: string
  confirm: string
}

export const MAX_COMPANY_NAME_LENGTH = 60
export const MAX_DISPLAY_NAME_LENGTH = 30
const PHONE_PATTERN = /^1[3-9]\d{9}$/
const TEAM_CODE_PATTERN = /^[a-z][a-z0-9]{2,15}$/
const ADMIN_NAME_PATTERN = /^[a-z0-9_]{2,20}$/
const CODE_PATTERN = /^\d{6}$/

/** The first problem from the top of the form; the service tests everything again. */
export function signupFormProblem(form: SignupForm, isCodeRequested: boolean): string | null {
  const { companyName, adminDisplayName, phone, code, teamCode, adminName } = toSignupRequest(form)
  if (companyName === '') return signupTexts.companyNameMissing
  if ([...companyName].length > MAX_COMPANY_NAME_LENGTH) return signupTexts.companyNameTooLong
  if (adminDisplayName === '') return signupTexts.displayNameMissing
  if ([...adminDisplayName].length > MAX_DISPLAY_NAME_LENGTH) return signupTexts.displayNameTooLong
  if (!isValidPhone(phone)) return signupTexts.phoneInvalid
  if (!isCodeRequested) return signupTexts.codeNotRequested
  if (!CODE_PATTERN.test(code)) return signupTexts.codeInvalidFormat
  if (!TEAM_CODE_PATTERN.test(teamCode)) return signupTexts.teamCodeInvalid
  if (!ADMIN_NAME_PATTERN.test(adminName)) return signupTexts.adminNameInvalid
  return newPasswordProblem(form.password, form.confirm, `${teamCode}-${adminName}`)
}

export function toSignupRequest(form: SignupForm): SignupRequest {
  return {
    phone: normalizePhone(form.phone),
    code: form.code.trim(),
    companyName: form.companyName.trim(),
    teamCode: normalizeAccountPart(form.teamCode),
    adminName: normalizeAccountPart(form.adminName),
    adminDisplayName: form.displayName.trim(),
    password: form.password,
  }
}

/** Null while either part is invalid. */
export function loginNamePreview(typedTeamCode: string, typedAdminName: string): string | null {
  const teamCode = normalizeAccountPart(typedTeamCode)
  const adminName = normalizeAccountPart(typedAdminName)
  const isValid = TEAM_CODE_PATTERN.test(teamCode) && ADMIN_NAME_PATTERN.test(adminName)
  return isValid ? `${teamCode}-${adminName}` : null
}

/** Takes a number as people write it down: grouped, and with the country's prefix. */
export function normalizePhone(typed: string): string {
  return typed.replaceAll(/[\s\-()（）]/g, '').replace(/^\+?86(?=1\d{10}$)/, '')
}

export function isValidPhone(phone: string): boolean {
  return PHONE_PATTERN.test(phone)
}

export function maskPhone(phone: string): string {
  return isValidPhone(phone) ? `${phone.slice(0, 3)}****${phone.slice(-4)}` : phone
}

function normalizeAccountPart(typed: string): string {
  return typed.trim().toLowerCase()
}
