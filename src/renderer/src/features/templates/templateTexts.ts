export const templateTexts = {
  newTemplateName: '新模板',
  /** Where columns are matched by their letter alone. */
  byColumn: '按列标匹配',
  otherHeader: '列名不同',
}
