import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { dirname } from 'node:path'
import { pathToFileURL } from 'node:url'
import { runCommand } from './commands'
import { windowsTool } from './windowsTools'

/** Any other scheme could start a program. */
const WEB_SCHEMES = ['http:', 'https:']

/** Opens the address in the system's own browser. Rejects when nothing could be started. */
export async function openWebAddress(address: string) {
  const { href, protocol } = new URL(address)
  if (!WEB_SCHEMES.includes(protocol)) throw new Error(`Not a web address: ${address}`)
  if (process.platform === 'win32')
    await startDetached(windowsTool('rundll32'), ['url.dll,FileProtocolHandler', href])
  else await startDetached(process.platform === 'darwin' ? 'open' : 'xdg-open', [href])
}

export async function showSelectedInFolder(path: string) {
  if (process.platform === 'win32')
    await startDetached(windowsTool('explorer'), [`/select,"${path}"`])
  else if (process.platform === 'darwin') await startDetached('open', ['-R', path])
  else if (!(await showInLinuxFileManager(path))) await startDetached('xdg-open', [dirname(path)])
}

async function showInLinuxFileManager(path: string): Promise<boolean> {
  // The list is split at commas.
  const address = pathToFileURL(path).href.replaceAll(',', '%2C')
  const { code } = await runCommand('dbus-send', [
    '--session',
    '--print-reply',
    '--dest=org.freedesktop.FileManager1',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1.ShowItems',
    `array:string:${address}`,
    'string:',
  ])
  return code === 0
}

async function startDetached(command: string, args: string[]) {
  // The Windows file manager reads its line itself and knows no escaped quotes.
  const options = { detached: true, stdio: 'ignore', windowsVerbatimArguments: true } as const
  const started = spawn(command, args, options)
  started.unref()
  await once(started, 'spawn')
}
