/*
 * Replaces a real shell window in tests by keeping a title, one state value and two logs instead
 * of drawing anything. Calls such as `focus` are added to `commands` and page messages to `sent`,
 * so a test can compare their order and content. Events travel through the inherited emitter: a
 * test emits those of the user and the page, while `close` and `destroy` emit their own.
 */
import { EventEmitter } from 'node:events'
import type { ShellWindow, WindowEvents, WindowOptions } from '@shell/desktopShell'

/** A window without a screen. A test fires what the user and the page do. */
export class ScriptedWindow extends EventEmitter<WindowEvents> implements ShellWindow {
  title: string
  readonly opened = Promise.resolve()
  /** What the page was told. */
  readonly sent: { channel: string; payload: unknown }[] = []
  /** What was asked of the window, such as "focus". */
  readonly commands: string[] = []
  #state: 'normal' | 'minimized' | 'maximized' | 'destroyed' = 'normal'

  constructor(readonly options: WindowOptions) {
    super()
    this.title = options.title
    if (options.maximized) this.#state = 'maximized'
  }

  setTitle(title: string) {
    this.title = title
  }
  show() {
    this.commands.push('show')
  }
  focus() {
    this.commands.push('focus')
  }
  minimize() {
    this.#state = 'minimized'
  }
  maximize() {
    this.#state = 'maximized'
  }
  restore() {
    this.#state = 'normal'
  }
  reload() {
    this.commands.push('reload')
  }
  edit(command: string) {
    this.commands.push(command)
  }
  guardCopyShortcuts(isGuarded: boolean) {
    this.commands.push(isGuarded ? 'guardCopy' : 'freeCopy')
  }
  holdInput = () => () => {}
  isMinimized = () => this.#state === 'minimized'
  isMaximized = () => this.#state === 'maximized'
  isDestroyed = () => this.#state === 'destroyed'
  normalBounds = () => ({ x: 0, y: 0, ...this.options.bounds })

  send(channel: string, payload?: unknown) {
    this.sent.push({ channel, payload })
  }
  close() {
    // Listeners run inside `emit`, so a refusal counts only if it is made before they return.
    let isRefused = false
    this.emit('closing', { refuse: () => (isRefused = true) })
    if (!isRefused) this.destroy()
  }
  destroy() {
    // A second call emits no second 'closed'. The state changes first, so listeners already find
    // the window destroyed.
    if (this.isDestroyed()) return
    this.#state = 'destroyed'
    this.emit('closed')
  }
}
