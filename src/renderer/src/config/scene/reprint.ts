/** The dialog that prints a recorded job again. */
export const reprint = {
  title: '补打',
  summaryTime: '时间',
  summaryTemplate: '模板',
  summaryPlanned: '计划张数',
  summarySubmitted: '实际提交张数',
  dataChanged: '表格数据在这次打印之后被修改过，补打将按当前数据打印。',
  doubtful: (pieces: number) => `最后 ${pieces} 张可能已经打出，请先核对实物。`,
  selectTemplate: '选择模板',
  templatePlaceholder: '请选择模板',
  rowNumber: '行号',
  barcodeValue: '关键内容',
  quantity: '数量',
  unsubmitted: '未提交的部分',
  formerKeyValue: (value: string, former: string) => `${value}（打印时是 ${former}）`,
  selectUnsubmitted: '勾选未提交的部分',
  missingRows: '找不到的行',
  rowsNotKept: '这条记录时间较早，已经不再保留每行的明细。需要补打时，请在表格里勾选这些行再打印。',
  confirm: '确认补打',
  /** Stands beside the button until a row is ticked. */
  confirmHint: '勾选要补打的行，数量可以修改。',
  cancel: '取消',
  noValue: '—',
  modifiedTemplate: (name: string) =>
    `这次记录用的模板「${name}」已经被修改过，补打将使用当前版本，可能与原来打出来的不一样。`,
  deletedTemplate: (name: string) =>
    `这次记录用的模板「${name}」已经被删除，请先选择一个模板再补打。`,
  multiTemplate: {
    modeLabel: '补哪些模板',
    one: '只补其中一个模板',
    quantityHint: '下面的数量是每个模板各补的张数。',
    later: (templates: readonly { readonly name: string; readonly pieces: number }[]) =>
      `${templates.map(({ name, pieces }) => `「${name}」还差 ${pieces} 张，`).join('')}这次不打，打完后请再补。`,
    all: (count: number, order: 'row' | 'template') =>
      `按原来的顺序补全部 ${count} 个模板（${order === 'row' ? '每行依次出' : '按模板分组出'}）`,
  },
}
