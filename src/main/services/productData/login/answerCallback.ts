/*
 * Judges one HTTP request to the login port and always ends its response. Another method or path
 * gets 404, a callback with a wrong state or token gets 400, and a valid one gets 200. The caller
 * needs only the returned value, where null means to go on waiting.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'

export const CALLBACK_PATH = '/callback'
const MAX_TOKEN_LENGTH = 4096

const SUCCESS_PAGE = resultPage('登录成功', '可以关闭这个页面，回到软件继续使用。')
const FAILURE_PAGE = resultPage('登录没有成功', '这次登录的信息对不上，请回到软件重新点「登录」。')

/** Anything on this computer can knock. Answers the token of a valid callback, else null. */
export function answerCallback(
  { method, url = '' }: IncomingMessage,
  response: ServerResponse,
  state: string,
): string | null {
  const [path = ''] = url.split('?', 1)
  if (method !== 'GET' || path !== CALLBACK_PATH) {
    response.writeHead(404).end()
    return null
  }
  // Decoding turns a bare plus sign into a space, so "token=a+b" arrives as "a b" and fails the
  // test for whitespace.
  const query = new URLSearchParams(url.slice(path.length))
  const token = query.get('token') ?? ''
  const isValid =
    query.get('state') === state && token.length <= MAX_TOKEN_LENGTH && /^\S+$/.test(token)
  response.writeHead(isValid ? 200 : 400, {
    'Content-Type': 'text/html; charset=utf-8',
    'Cache-Control': 'no-store',
  })
  response.end(isValid ? SUCCESS_PAGE : FAILURE_PAGE)
  return isValid ? token : null
}

function resultPage(title: string, body: string): string {
  return `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<title>${title}</title>
<body style="display:grid;place-content:center;min-height:90vh;font-family:sans-serif;text-align:center">
<h2>${title}</h2>
<p>${body}</p>
</body>
</html>`
}
