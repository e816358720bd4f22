/*
 * Runs whole lines through singleLine, covering bearer tokens, plain and full-width separators,
 * quoted values and JSON nested in JSON. The last case must come back unchanged. The null
 * character goes first, so "pass\0word:" is joined into a key before keys are looked for.
 */
import { expect, it } from 'vitest'
import { singleLine } from './redaction'

it.each([
  ['Authorization: bearer a.b-c_d~e+f/g== 之后', 'Authorization: [令牌已隐藏] 之后'],
  ['password=abc def', 'password=[已隐藏] def'],
  [
    'newPassword : "a b", 密码：\'c d\'，凭证原文=e，f',
    'newPassword : [已隐藏], 密码：[已隐藏]，凭证原文=[已隐藏]，f',
  ],
  ['?refresh_token=a;ACCESS-TOKEN=b}', '?refresh_token=[已隐藏];ACCESS-TOKEN=[已隐藏]}'],
  ['{"accessToken":"x","n":1}', '{"accessToken":[已隐藏],"n":1}'],
  ["{'credential': 'x y'}", "{'credential': [已隐藏]}"],
  [String.raw`{"password":"a\" b","n":1}`, '{"password":[已隐藏],"n":1}'],
  [String.raw`"{\"token\":\"a b\",\"n\":1}"`, String.raw`"{\"token\":[已隐藏],\"n\":1}"`],
  ['pass\0word:\r\n\nx\ny', 'password: [已隐藏] y'],
  ['密码不正确，tokens: 3, forbearer x', '密码不正确，tokens: 3, forbearer x'],
])('%j becomes %j', (text, shown) => {
  expect(singleLine(text)).toBe(shown)
})
