import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { afterAll, beforeAll, vi } from 'vitest'

const PATIENCE = { timeout: 40_000, interval: 50 }

export const eventually = <Found>(look: () => Found | Promise<Found>) =>
  vi.waitUntil(look, PATIENCE)

/** Gives the file's display a window manager. */
export function useWindowManager() {
  let manager: ReturnType<typeof spawn>
  beforeAll(async () => {
    manager = spawn('openbox', { stdio: 'ignore' })
    await eventually(() => property('root', '_NET_WORKAREA'))
  })
  afterAll(() => void manager.kill())
}

/** The real mouse and the real keyboard. */
export function xdotool(...words: (string | number)[]): string {
  return execFileSync('xdotool', words.map(String), { encoding: 'utf8' })
}

export function click({ x, y }: { x: number; y: number }, button = 1) {
  xdotool('mousemove', Math.round(x), Math.round(y), 'click', button)
}

/** From the bottom to the top. */
export const stackedWindows = () => windowsIn('root', '_NET_CLIENT_LIST_STACKING')
export const activeWindow = () => windowsIn('root', '_NET_ACTIVE_WINDOW')[0]
export const ownerOf = (window: string) => windowsIn(window, 'WM_TRANSIENT_FOR')[0]
export const titleOf = (window: string) => property(window, '_NET_WM_NAME').slice(1, -1)

export function property(window: string, name: string): string {
  const target = window === 'root' ? ['-root'] : ['-id', window]
  return /[=#] (.*)/.exec(ask('xprop', ...target, name))?.[1] ?? ''
}

export function iconSize(window: string): number[] {
  const words = ask('xprop', '-id', window, '-notype', '32c', ' $0 $1', '_NET_WM_ICON')
  return words.match(/\d+/g)?.map(Number) ?? []
}

export function boundsOf(window: string) {
  const facts = ask('xwininfo', '-id', window)
  const read = (name: string) => Number(new RegExp(`${name}: +(-?\\d+)`).exec(facts)?.[1])
  const [x, y] = [read('Absolute upper-left X'), read('Absolute upper-left Y')]
  return { x, y, width: read('Width'), height: read('Height') }
}

function windowsIn(window: string, name: string): string[] {
  return property(window, name).match(/0x[\da-f]+/g) ?? []
}

/** Nothing about a window that has gone. */
function ask(command: string, ...args: string[]): string {
  const env = { ...process.env, LC_ALL: 'C.UTF-8' }
  return spawnSync(command, args, { env, encoding: 'utf8' }).stdout
}
