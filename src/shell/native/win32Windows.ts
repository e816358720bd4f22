/*
 * Finds and changes the windows of a process through functions of user32.dll, bound once when the
 * window system is opened. Nothing about windows is kept between calls: a search walks the
 * top-level windows, keeps the visible ones of one process and reads title and size into fresh
 * buffers. The handles it gives out are what the changing methods take, and those write straight
 * into the window's own values.
 */
import type { Rectangle } from '../desktopShell'
import { nativeLibrary } from './nativeLibrary'
import type { NativeWindow, WindowHandle, WindowSystem } from './windowSystem'

const GWLP_HWNDPARENT = -8
const GWL_STYLE = -16
const GWL_EXSTYLE = -20
const WS_EX_TOOLWINDOW = 0x80n
const WS_CAPTION_AND_THICKFRAME = 0x00c40000n
/** The frame has changed; size, place, order and focus stay. */
const SWP_FRAME_ONLY = 0x37
const SPI_GETWORKAREA = 0x30
const LONGEST_TITLE = 1024

export function openWin32Windows(): WindowSystem {
  const { library } = nativeLibrary('user32.dll')
  const bind = (name: string, result: string, ...parameters: string[]) =>
    library.func('__stdcall', name, result, parameters)
  const hwnd = 'intptr_t'
  const findNext = bind('FindWindowExW', hwnd, hwnd, hwnd, 'str16', 'str16')
  const getProcess = bind('GetWindowThreadProcessId', 'uint32_t', hwnd, 'void *')
  const isVisible = bind('IsWindowVisible', 'int', hwnd)
  const getText = bind('GetWindowTextW', 'int', hwnd, 'void *', 'int')
  const getRectangle = bind('GetWindowRect', 'int', hwnd, 'void *')
  const getValue = bind('GetWindowLongPtrW', 'intptr_t', hwnd, 'int')
  const setValue = bind('SetWindowLongPtrW', 'intptr_t', hwnd, 'int', 'intptr_t')
  const setPlace = bind('SetWindowPos', 'int', hwnd, hwnd, 'int', 'int', 'int', 'int', 'uint32_t')
  const getSetting = bind('SystemParametersInfoW', 'int', 'int', 'int', 'void *', 'int')

  function* topWindows(): Generator<WindowHandle> {
    for (
      let window = findNext(0, 0, null, null);
      window;
      window = findNext(0, window, null, null)
    ) {
      yield BigInt(window)
    }
  }

  function pidOf(window: WindowHandle): number {
    const pid = Buffer.alloc(4)
    getProcess(window, pid)
    return pid.readUInt32LE()
  }

  function describe(handle: WindowHandle): NativeWindow {
    const text = Buffer.alloc(2 * LONGEST_TITLE)
    // Arguments are worked out first, so the buffer is filled before it is decoded. The call
    // returns the characters without the closing zero, two bytes each: for "Label" it returns 5,
    // and 10 bytes are read.
    const title = text.toString('utf16le', 0, 2 * getText(handle, text, LONGEST_TITLE))
    const sides = new Int32Array(4)
    getRectangle(handle, sides)
    const { width, height } = rectangleOf(sides)
    return { handle, title, width, height }
  }

  return {
    windowsOf: (pid) =>
      [...topWindows()]
        .filter((window) => pidOf(window) === pid && isVisible(window))
        .map(describe),
    workArea() {
      const sides = new Int32Array(4)
      return getSetting(SPI_GETWORKAREA, 0, sides, 0) ? rectangleOf(sides) : null
    },
    // For a top-level window this slot holds the owner, above which Windows keeps it.
    keepAbove: (window, owner) => void setValue(window, GWLP_HWNDPARENT, owner),
    hideFromTaskbar(window) {
      setValue(window, GWL_EXSTYLE, BigInt(getValue(window, GWL_EXSTYLE)) | WS_EX_TOOLWINDOW)
    },
    removeFrame(window) {
      // Only the bits of the frame go: 0x14cf0000 becomes 0x140b0000.
      setValue(window, GWL_STYLE, BigInt(getValue(window, GWL_STYLE)) & ~WS_CAPTION_AND_THICKFRAME)
      // Windows keeps the old frame until it is told of the new style; the zeros for place and
      // size are ignored.
      setPlace(window, 0, 0, 0, 0, 0, SWP_FRAME_ONLY)
    },
  }
}

/**
 * Sides of 10, 20, 110 and 70 give a width of 100 and a height of 50.
 */
function rectangleOf([x = 0, y = 0, right = 0, bottom = 0]: Int32Array): Rectangle {
  return { x, y, width: right - x, height: bottom - y }
}
