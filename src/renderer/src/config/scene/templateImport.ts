export const templateImport = {
  title: '导入模板文件',
  templateName: '模板名',
  sourceVersion: '来源软件版本',
  elementCount: '元素数量',
  versionTooNew: '模板文件版本较新，未知内容会保留并继续尝试导入',

  labelSize: '标签尺寸',
  labelMatched: '标签尺寸一致',
  labelDifferent: '标签尺寸不一致',
  useCurrentLabel: '按当前工程的标签尺寸导入',
  useImportedLabel: '同时改用模板的标签尺寸',

  bindingSummary: '字段绑定',
  noBindings: '没有字段绑定',
  byName: '按列名找到',
  byKey: '按列标兜底',
  lost: '列已丢失',
  fallbackHint: '请确认取值是否正确',
  lostHint: '这些元素打印时会是空的',
  skipped: (elementCount: number) => `已跳过 ${elementCount} 个缺少类型的元素`,

  /** Also names the undo step of an import. */
  confirm: '导入',
  cancel: '取消',

  sizeQuestion: '模板尺寸与当前工程不同，请选择导入方式',
  sizeDetail: (
    currentWidthMm: number,
    currentHeightMm: number,
    importedWidthMm: number,
    importedHeightMm: number,
  ) =>
    `当前工程：${currentWidthMm} × ${currentHeightMm} mm\n模板文件：${importedWidthMm} × ${importedHeightMm} mm`,
  importedNotice: (templateName: string) => `已导入模板：${templateName}`,
}
