/** Tooltips of the icon buttons that the toolbar does not have. */
export const textGroupTexts = {
  justify: '文字两端对齐',
  top: '文字靠上',
  middle: '文字垂直居中',
  bottom: '文字靠下',
}

export const sourceGroupTexts = {
  missingColumn: (columnKey: string) =>
    columnKey === ''
      ? '绑定的列已丢失。请重新选择数据列。'
      : `表里没有 ${columnKey} 列。请重新选择数据列。`,
}
