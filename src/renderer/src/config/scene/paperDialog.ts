export const paperDialog = {
  /** Also names the undo step of a label change. */
  title: '标签与纸张设置',
  confirm: '保存',

  oneTemplateOnly: (name: string) => `这些设置只用于模板「${name}」，其他模板不受影响。`,

  sizeSection: '标签尺寸',
  widthLabel: '标签宽',
  heightLabel: '标签高',
  unit: 'mm',
  noAutoScaleHint:
    '改变标签尺寸后，现有模板中的元素位置不会自动调整，可能会超出新的标签范围，超出的元素在设计器里会标红。',

  layoutSection: '排布',
  colsLabel: '横向个数',
  rowsLabel: '纵向个数',
  gapLabel: '横向间距',
  rowGapLabel: '纵向间距',
  marginTopLabel: '上边距',
  marginLeftLabel: '左边距',
  safeMarginLabel: '安全边距',
  orientationLabel: '打印方向',
  orientationPortrait: '纵向',
  orientationLandscape: '横向',
  multiUpHint: '行列都是 1 是一张纸打一个标签。横向或纵向多于 1 个就是一纸多签。',
  rowWidth: (rowWidthMm: number, maxWidthMm: number) =>
    `一行总宽 ${rowWidthMm.toFixed(1)} mm（打印机上限 ${maxWidthMm} mm）`,
  limitMarker: (maxWidthMm: number) => `${maxWidthMm} mm 上限`,
  slotOrder: '格子里的数字是出纸顺序：先从左到右，再从上到下，最后一页没排满的格子留空。',
  tscRowsIgnored:
    '当前打印方式是「TSC 快速打印」：卷纸按行出纸，纵向个数和上边距只对系统驱动打印生效。',
  marginsIgnored:
    '一张纸只打一个标签时，上边距和左边距不起作用。要移动内容，请到「模板设计」里改。',

  presetSection: '尺寸预设',
  presetSelectLabel: '选择预设',
  presetCustomName: '当前尺寸（未存为预设）',
  presetBuiltinBadge: '内置',
  presetSave: '存为预设',
  presetDelete: '删除预设',
  presetBuiltinUndeletable: '内置预设不能删除',
  presetNamePrompt: '给这个尺寸起个名字，例如「常用尺寸」',
  presetNameRequired: '预设名不能是空的。',
  presetNameDuplicate: (name: string) => `已经有一个叫「${name}」的预设了，换个名字。`,
  presetSaved: (name: string) => `已存为预设「${name}」`,
  presetDeleted: (name: string) => `已删除预设「${name}」`,
  presetSaveFailed: '预设没能存下来：这次改动还生效，但下次启动就没有了。',
  presetDeleteFailed: '预设没能删掉，请再试一次。',

  widthTooLarge: (maxWidthMm: number) =>
    `标签宽不能超过 ${maxWidthMm} 毫米，这是 TSC TTP-244 Pro 的最大打印宽度。如果你用的是其他型号打印机，请先确认它支持的最大宽度。`,
  rowTooWide: (labelsAcross: number, rowWidthMm: number, maxWidthMm: number) =>
    `一行放 ${labelsAcross} 个总宽度是 ${rowWidthMm.toFixed(1)} 毫米，超过了打印机的 ${maxWidthMm} 毫米上限。`,
  sizeRangeHint: (minMm: number, maxWidthMm: number, maxHeightMm: number) =>
    `宽 ${minMm}–${maxWidthMm} mm，高 ${minMm}–${maxHeightMm} mm，精确到 0.1 毫米。`,
  sizeChangeConfirm:
    '尺寸改过之后，模板里已有的元素不会自动挪位置，可能会超出新的标签范围。确定要改吗？',
  sizeChangeAccept: '继续保存',
  sizeChangeBack: '返回修改',

  previewTitle: '排布预览',
  previewTotalWidth: (widthMm: number) => `总宽 ${widthMm.toFixed(1)} mm`,
  previewTotalHeight: (heightMm: number) => `总高 ${heightMm.toFixed(1)} mm`,
  previewPaperPerPiece: (lengthMm: number) => `单张耗纸 ${lengthMm.toFixed(1)} mm`,
  previewPerPage: (labelCount: number) => `每页 ${labelCount} 张`,
  savedNotice: '标签与纸张设置已保存',
}
