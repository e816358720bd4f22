import { supportParty } from './brandWording'

export const exportTexts = {
  menu: {
    exportPdf: '导出 PDF',
    exportImage: '导出图片',
  },

  noTemplate: '还没有可以导出的模板。请先在设计器里做好标签模板，再来导出。',
  nothingToExport:
    '所选范围里没有要导出的标签：这些行的数量都是 0 或空。请检查数量列，或换一个导出范围。',
  failed: `导出没有完成，文件没有写出来。请换一个保存位置再试；还不行，请点「帮助 → 导出诊断信息」，把生成的文件发给${supportParty}。`,
  savedPdf: (pieces: number) => `已导出 ${pieces} 张标签到 PDF。`,
  savedPng: (pieces: number) => `已导出 ${pieces} 张标签图片。`,
  unreadableQuantities: (rowCount: number, firstRow: number) =>
    `有 ${rowCount} 行的数量无法识别，没有导出，第一处在第 ${firstRow} 行。请把数量改成数字后再导出这些行。`,
  defaultFileName: '标签',

  dialog: {
    title: '导出标签',
    dialogLabel: '导出 PDF 或图片',
    format: '文件格式',
    pdf: 'PDF',
    image: '图片',
    range: '导出范围',
    rangeAll: '全部行',
    rangeChecked: '勾选行',
    rangeRows: '行号区间',
    rowStart: '起始行',
    rowEnd: '结束行',
    rowRangeInvalid: '行号区间不正确。起始行不能大于结束行，两端都要从第 2 行开始。',
    resolution: '图片分辨率',
    dpi203: '203 dpi（标签机）',
    dpi300: '300 dpi（高清）',
    onlyActive: (name: string) => `只导出当前模板「${name}」。`,
    saveLocation: '保存位置',
    chooseOnExport: '点击导出后，在系统窗口里选择保存位置。',
    progress: '正在生成并保存文件…',
    completed: '导出完成',
    savedTo: '已保存到',
    reveal: '打开所在文件夹',
    revealFailed: '无法打开所在文件夹。可以复制上面的路径，在文件管理器中打开。',
    start: '开始导出',
    close: '关闭',
    cancel: '取消',
  },

  batchSheet: {
    sheetName: '本批次打印单',
    /** Column heads; the style and SKU columns of the data sheet are also found by these words. */
    styleCode: '款号',
    sku: 'SKU',
    quantity: '张数',
    printedAt: '打印时间',
    action: '导出本批次打印单',
    busy: '正在导出…',
    missing: '找不到这一批的打印记录（可能已被清理），没能导出打印单。',
    fileName: (sheetName: string, timeStamp: string) => `${sheetName}-${timeStamp}.xlsx`,
    saved: (fileName: string, rowCount: number) => `打印单已导出（${rowCount} 行）：${fileName}`,
  },
}
