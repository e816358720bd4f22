import { nativeLibrary } from './nativeLibrary'

const WM_QUERYENDSESSION = 0x11
const GWLP_WNDPROC = -4
const PM_REMOVE = 1
/** Programs that ask for nothing, as browsers do, hear of it after this one has answered. */
const FIRST_TO_HEAR = 0x3ff
const MESSAGE_BYTES = 48
const LOOK_EVERY_MS = 250

/**
 * Windows asks only windows whether the session may end, and ours are the browser's: a hidden one is
 * asked too. The session ends as soon as `agree` returns, for which the system waits some seconds.
 */
export function answerWindowsSession(agree: () => void): void {
  const { koffi, library: user } = nativeLibrary('user32.dll')
  const { library: kernel } = nativeLibrary('kernel32.dll')
  const setOrder = kernel.func('int __stdcall SetProcessShutdownParameters(uint32_t, uint32_t)')
  const openWindow = user.func(
    'intptr_t __stdcall CreateWindowExW(uint32_t, str16 kind, str16 title, uint32_t, int, int, int, int, intptr_t, intptr_t, intptr_t, void *)',
  )
  const answerAsUsual = user.func(
    'intptr_t __stdcall DefWindowProcW(intptr_t window, uint32_t kind, uintptr_t, intptr_t)',
  )
  const Answer = koffi.pointer(
    koffi.proto('intptr_t __stdcall Answer(intptr_t window, uint32_t kind, uintptr_t, intptr_t)'),
  )
  const setAnswer = user.func('__stdcall', 'SetWindowLongPtrW', 'intptr_t', [
    'intptr_t',
    'int',
    Answer,
  ])
  const takeMessage = user.func(
    'int __stdcall PeekMessageW(void *message, intptr_t window, uint32_t, uint32_t, uint32_t)',
  )
  const passOn = user.func('intptr_t __stdcall DispatchMessageW(void *message)')

  function answer(window: number, kind: number, ...details: number[]): number {
    if (kind !== WM_QUERYENDSESSION) return answerAsUsual(window, kind, ...details)
    agree()
    return 1
  }

  setOrder(FIRST_TO_HEAR, 0)
  const window = openWindow(0, 'Static', '', 0, 0, 0, 0, 0, 0, 0, 0, null)
  setAnswer(window, GWLP_WNDPROC, koffi.register(answer, Answer))
  const message = Buffer.alloc(MESSAGE_BYTES)
  setInterval(() => {
    while (takeMessage(message, window, 0, 0, PM_REMOVE)) passOn(message)
  }, LOOK_EVERY_MS)
}
