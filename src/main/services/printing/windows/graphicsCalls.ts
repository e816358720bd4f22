import { nativeCalls } from './nativeCalls'
import type { WindowsPrinting } from './windowsPrinting'

type GraphicsCalls = Pick<
  WindowsPrinting,
  | 'CreateDCW'
  | 'DeleteDC'
  | 'GetDeviceCaps'
  | 'SetStretchBltMode'
  | 'StartDocW'
  | 'StartPage'
  | 'StretchDIBits'
  | 'EndPage'
  | 'EndDoc'
  | 'AbortDoc'
>

const DIB_RGB_COLORS = 0
const SRCCOPY = 0x00cc0020

export function bindGraphics(): GraphicsCalls {
  const { koffi, whole, success, handle } = nativeCalls('gdi32.dll')
  const documentInfo = koffi.struct({
    size: 'int',
    name: 'str16',
    output: 'str16',
    dataType: 'str16',
    type: 'uint32_t',
  })
  const createContext = handle('CreateDCW', ['str16', 'str16', 'str16', 'void *'])
  const startDocument = whole('StartDocW', ['void *', koffi.pointer(documentInfo)])
  const stretchBitmap = whole('StretchDIBits', [
    'void *',
    'int',
    'int',
    'int',
    'int',
    'int',
    'int',
    'int',
    'int',
    'void *',
    'void *',
    'uint32_t',
    'uint32_t',
  ])

  return {
    CreateDCW: (printer, devmode) => createContext('WINSPOOL', printer, null, devmode),
    DeleteDC: success('DeleteDC', ['void *']),
    GetDeviceCaps: whole('GetDeviceCaps', ['void *', 'int']),
    SetStretchBltMode: whole('SetStretchBltMode', ['void *', 'int']),
    StartDocW(context, name, output) {
      const size = koffi.sizeof(documentInfo)
      return startDocument(context, { size, name, output, dataType: null, type: 0 })
    },
    StartPage: whole('StartPage', ['void *']),
    StretchDIBits(context, { x, y, width, height, pixels, pixelWidth, pixelHeight, header }) {
      const place = [x, y, width, height]
      const source = [0, 0, pixelWidth, pixelHeight]
      return stretchBitmap(context, ...place, ...source, pixels, header, DIB_RGB_COLORS, SRCCOPY)
    },
    EndPage: whole('EndPage', ['void *']),
    EndDoc: whole('EndDoc', ['void *']),
    AbortDoc: whole('AbortDoc', ['void *']),
  }
}
