import { spawn } from 'node:child_process'

/** Ends the display as soon as its standard input closes: with its starter, however that ends. */
const WATCHED_DISPLAY =
  'Xvfb -displayfd 3 -screen 0 1920x1080x24 -nolisten tcp -noreset & read _; kill $!; wait'

/** Starts a display that nobody sees on a free number, and answers its name. */
export async function startVirtualDisplay() {
  const child = spawn('sh', ['-c', WATCHED_DISPLAY], {
    stdio: ['pipe', 'ignore', 'ignore', 'pipe'],
  })
  const number = await new Promise((resolve, reject) => {
    child.stdio[3].once('data', (text) => resolve(String(text).trim()))
    child.once('exit', () => reject(new Error('Xvfb cannot be started: is it installed?')))
  })
  // The display must not keep its starter alive.
  for (const handle of [child, child.stdin, child.stdio[3]]) handle.unref()
  return `:${number}`
}
