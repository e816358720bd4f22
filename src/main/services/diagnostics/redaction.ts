const BEARER_TOKEN = /\bBearer\s+[\w.~+/-]+=*/gi

/**
 * Log details are JSON: a quote stands between a key and its colon, with a backslash where one
 * JSON text lies within another. "token" also ends "accessToken" and "refresh_token".
 */
const KEY = /(?:token|password|credential|密码|凭证原文)(?:\\*["'])?\s*[:=：]\s*/
const VALUES = [/"(?:\\.|[^"\\])*"/, /\\".*?(?<!\\)\\"/, /"[^"]*"/, /'[^']*'/, /[^\s,，;}]+/]
const KEY_AND_VALUE = new RegExp(
  `(${KEY.source})(?:${VALUES.map(({ source }) => source).join('|')})`,
  'gi',
)

/** A text from outside can neither forge a line of the report nor carry a secret into it. */
export function singleLine(text: string): string {
  return redactSensitiveText(text.replaceAll('\0', '').replace(/[\r\n]+/g, ' '))
}

function redactSensitiveText(text: string): string {
  return text.replace(BEARER_TOKEN, '[令牌已隐藏]').replace(KEY_AND_VALUE, '$1[已隐藏]')
}
