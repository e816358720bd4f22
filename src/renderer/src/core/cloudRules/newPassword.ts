/*
 * Tests a proposed password rule by rule and returns the text of the first one broken, or null;
 * the confirmation is compared last.
 */
import { scene } from '@/config/scene'

const MIN_LENGTH = 8
const MAX_LENGTH = 64

/** The first rule that a proposed password breaks; the service tests it again. */
export function newPasswordProblem(
  password: string,
  confirmation: string,
  loginName: string,
): string | null {
  const texts = scene.cloud.password
  if (password.length < MIN_LENGTH) return texts.tooShort
  if (password.length > MAX_LENGTH) return texts.tooLong
  if (!/[A-Za-z]/.test(password) || !/\d/.test(password)) return texts.needLetterAndDigit
  const wholeName = loginName.toLowerCase()
  // 'team-chen-2026x' gives 'chen-2026x'. Without a hyphen `indexOf` returns -1, the slice starts
  // at 0, and both names are the same.
  const personalName = wholeName.slice(wholeName.indexOf('-') + 1)
  if ([wholeName, personalName].includes(password.toLowerCase())) return texts.sameAsLoginName
  return confirmation === password ? null : texts.mismatch
}
