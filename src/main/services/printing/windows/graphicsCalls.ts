import { GraphicsThread, type GraphicsFunction } from './graphicsThread'
import type { Handle, WindowsPrinting } from './windowsPrinting'

const DIB_RGB_COLORS = 0
const SRCCOPY = 0x00cc0020
const DOCINFO_BYTES = 40

/**
 * Drivers expect all calls for a device context from the thread that made it. Each open context
 * has a thread to itself, so that a printer that does not answer holds up no other.
 */
export function bindGraphics(): Pick<WindowsPrinting, GraphicsFunction> {
  const threads = new Map<Handle, GraphicsThread>()
  const idle: GraphicsThread[] = []

  async function call(name: GraphicsFunction, context: Handle, ...values: unknown[]) {
    return Number((await threads.get(context)?.call(name, context, ...values)) ?? 0)
  }

  return {
    async CreateDCW(printer, devmode) {
      const thread = idle.pop() ?? new GraphicsThread()
      const context = await thread.call('CreateDCW', 'WINSPOOL', printer, null, devmode)
      if (typeof context !== 'bigint') {
        idle.push(thread)
        return null
      }
      threads.set(context, thread)
      return context
    },
    async DeleteDC(context) {
      const thread = threads.get(context)
      if (!thread) return false
      // Before the call: Windows may give the same handle to the next context at once.
      threads.delete(context)
      const answer = await thread.call('DeleteDC', context)
      idle.push(thread)
      return answer !== 0
    },
    GetDeviceCaps: (context, index) => call('GetDeviceCaps', context, index),
    SetStretchBltMode: (context, mode) => call('SetStretchBltMode', context, mode),
    StartDocW: (context, name, output) =>
      call('StartDocW', context, { size: DOCINFO_BYTES, name, output, dataType: null, type: 0 }),
    StartPage: (context) => call('StartPage', context),
    StretchDIBits(context, { x, y, width, height, pixels, pixelWidth, pixelHeight, header }) {
      const places = [x, y, width, height, 0, 0, pixelWidth, pixelHeight]
      return call('StretchDIBits', context, ...places, pixels, header, DIB_RGB_COLORS, SRCCOPY)
    },
    EndPage: (context) => call('EndPage', context),
    EndDoc: (context) => call('EndDoc', context),
    AbortDoc: (context) => call('AbortDoc', context),
  }
}
