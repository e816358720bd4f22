import type { PrintMethod } from '@/core/printing/printMethod'

export const printMethodTexts: Readonly<Record<PrintMethod, { name: string; hint: string }>> = {
  auto: {
    name: '自动（推荐）',
    hint: '软件按打印机自动选最快的出法：TSC 标签机直接发指令，其他打印机把标签画好直接交给驱动。点下去就出纸。',
  },
  gdi: { name: '通用', hint: '任何打印机都能用。浓度、速度、间隙按电脑上打印机驱动里的设置。' },
  tspl: {
    name: '指令直发 · TSPL',
    hint: '适用于 TSC 及兼容 TSPL 的标签机（佳博、芯烨、得力、汉印等大多兼容）。第一次使用请先点「打印测试页」核对出纸方向和位置。',
  },
  zpl: {
    name: '指令直发 · ZPL',
    hint: '适用于斑马及兼容 ZPL 的标签机。浓度、速度按打印机里记着的设置。第一次使用请先打印测试页核对。',
  },
  legacy: {
    name: '兼容模式',
    hint: '升级前的打印方式，出纸前要多等几秒。只在上面几种出问题时临时使用。',
  },
}

export const printMethodWarnings = {
  tscMethodOnOtherPrinter: (printerName: string) =>
    `当前选的「${printerName}」看起来不是 TSC 打印机，TSPL 指令它可能读不懂。拿不准时请选「自动」或「通用」。`,
  tscOptionsUnused:
    '这些参数只在这台打印机走「TSPL 指令直发」时发给打印机；其他出法仍按驱动里的设置。',
}

/** CUPS tells a printer's state as a number, and the printer list passes that on. */
export const cupsStateTexts: ReadonlyMap<string, string> = new Map([
  ['3', '空闲'],
  ['4', '打印中'],
  ['5', '已停止'],
])
