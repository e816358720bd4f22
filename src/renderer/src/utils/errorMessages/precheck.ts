/**
 * Describes what can stand in the way of a print before it starts, and puts it into words. An
 * issue carries its kind together with the values its sentence needs, and printPrecheckMessage
 * switches on that kind, which gives each branch exactly its own fields. Some texts are exported
 * by themselves as well; the variants for received content do not occur in the switch, so a caller
 * has to pick them.
 */
type PrecheckParams =
  | { readonly kind: 'template-missing' }
  | { readonly kind: 'template-empty' }
  | { readonly kind: 'sample-code'; readonly elementName: string }
  | { readonly kind: 'nothing-to-print' }
  | { readonly kind: 'no-available-printers' }
  | { readonly kind: 'quantity-column-invalid'; readonly columnName: string }
  | { readonly kind: 'data-issues-present'; readonly issueCount: number }
  | {
      readonly kind: 'label-width-exceeds-printer'
      readonly labelWidth: number
      readonly printerMaxWidth: number
    }
  | { readonly kind: 'selected-printer-missing'; readonly printerName: string }

/**
 * The type does not tie code to params.kind, so whoever creates an issue must give both the same
 * kind. The message depends on params alone.
 */
export interface PrecheckIssue {
  readonly code: PrecheckParams['kind']
  readonly params: PrecheckParams
}

/**
 * Both the switch below and importers use this text, so a change of wording shows in all those
 * places.
 */
export const nothingToPrint =
  '现在合计要打 0 张，没有可打印的内容。请检查：打印数量列是否选对了、要打的行是否勾选了、数量是不是都填的 0。'

export const emptySheetToPrint =
  '表格里还没有数据，所以没有可打印的内容。请先点击「导入 Excel」，或打开一个工程。'

/** For a print operator, who has no sheet of his own that he could check. */
export const nothingReceivedToPrint =
  '还没有打开任务，所以没有可打印的内容。请先点击「选择任务」或「选择共享模板」。'

/** He cannot mend the template either. */
export const emptyTemplateReceived =
  '办公室下发的模板里没有任何元素，打出来是白纸。请先联系办公室更新模板，再开始打印。'

/** Nor bind its codes. */
export const sampleCodeReceived = (elementName: string) =>
  `「${elementName}」里还是示例号码，每张标签都会打成同一个码。请先联系办公室更新模板，再开始打印。`

export const printerNotFound =
  '没有找到可用的打印机，所以无法开始打印。系统里还没有安装任何打印机，或者打印机没有连上。请先在 Windows 设置里搜索「打印机和扫描仪」，确认打印机已连接并安装好驱动，然后回到软件重新选择。'

export const qtyColumnNotNumeric = (columnName: string) =>
  `「${columnName}」这一列里的内容不是数字，不能作为打印数量列使用。请在打印数量列下拉框里选择一个填的是数字的列。`

/**
 * There is no default branch: under strict null checks, a kind added to PrecheckParams without a
 * case here fails to compile, because the function could then end without a string.
 */
export function printPrecheckMessage({ params }: PrecheckIssue): string {
  switch (params.kind) {
    case 'template-missing':
      return '还没有选择模板，所以无法确定要打印的版式。请先选择一个模板，再重新开始打印。'
    // This text, like those for sample codes and data issues, leaves the choice to the user and
    // says that he may go on. The one for a missing template offers no such way.
    case 'template-empty':
      return '当前模板里没有任何元素，打出来是白纸。确实要打白纸就继续；否则请返回「模板设计」添加元素。'
    case 'sample-code':
      return `「${params.elementName}」里还是示例号码，每张标签都会打成同一个码。请到「模板设计」的「数据源」里给它绑定数据列；确实要这样打就继续。`
    case 'nothing-to-print':
      return nothingToPrint
    case 'no-available-printers':
      return printerNotFound
    case 'quantity-column-invalid':
      return qtyColumnNotNumeric(params.columnName)
    case 'data-issues-present':
      return `有 ${params.issueCount} 张标签的内容有问题，打出来可能和预期不一样。请先看右侧「问题清单」，确认没问题再继续，或返回修改数据。`
    case 'label-width-exceeds-printer':
      // Both widths are put in as they are, in millimetres: 110 and 104 would read as a label of
      // 110 毫米 on a printer that takes 104 毫米.
      return `标签宽度 ${params.labelWidth} 毫米超出了当前打印机支持的最大宽度 ${params.printerMaxWidth} 毫米，打印结果可能被裁切。请到「工具 → 打印机与首选项」里换一台支持该宽度的打印机，或到「工具 → 标签与纸张设置」里改小标签宽度。`
    case 'selected-printer-missing':
      return `之前选的打印机「${params.printerName}」现在找不到了，可能已被拔掉、离线或卸载。软件打印时不会弹出系统窗口，请先到「工具 → 打印机与首选项」重新选一台。`
  }
}
