import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { signupFormProblem, toSignupRequest } from './signupForm'
import { signupTexts } from './signupTexts'

const FORM = {
  companyName: ' 云杉 ',
  displayName: '陈',
  phone: '（+86）138　0013-8000',
  code: ' 123456 ',
  teamCode: ' YunShan',
  adminName: 'Admin2026 ',
  password: ' abcd1234',
  confirm: ' abcd1234',
}

it('sends what was typed in its plain form, and the password as it is', () => {
  expect(signupFormProblem(FORM, true)).toBeNull()
  expect(signupFormProblem(FORM, false)).toBe(signupTexts.codeNotRequested)
  expect(toSignupRequest(FORM)).toEqual({
    companyName: '云杉',
    adminDisplayName: '陈',
    phone: '13800138000',
    code: '123456',
    teamCode: 'yunshan',
    adminName: 'admin2026',
    password: ' abcd1234',
  })
})

it.each([
  [{ companyName: ' ', phone: '' }, signupTexts.companyNameMissing],
  [{ companyName: '𠮷'.repeat(60) }, null],
  [{ displayName: '陈'.repeat(31) }, signupTexts.displayNameTooLong],
  [{ phone: '86 138001380001' }, signupTexts.phoneInvalid],
  [{ code: '12345 ' }, signupTexts.codeInvalidFormat],
  [{ teamCode: '1abc' }, signupTexts.teamCodeInvalid],
  [{ adminName: 'a-b' }, signupTexts.adminNameInvalid],
  [{ password: 'ADMIN2026' }, scene.cloud.password.sameAsLoginName],
])('a form with %j', (typed, problem) => {
  expect(signupFormProblem({ ...FORM, ...typed }, true)).toBe(problem)
})
