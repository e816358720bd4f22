/** What the designer's edits are called in the undo history, and what it answers to bad input. */
export const designerOperationTexts = {
  deleteElements: '删除元素',
  duplicateElements: '复制元素',
  pasteElements: '粘贴元素',
  finitePosition: '元素坐标必须是有效数字，请重新输入。',
} as const
