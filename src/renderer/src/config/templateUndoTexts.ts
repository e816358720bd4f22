/** How a sentence about a changed template ends: how that can be undone, if at all. */
export const templateUndoTexts = {
  byKeys: '，按 Ctrl+Z 可以撤销。',
  inDesigner: '，可以在「模板设计」里撤销。',
  never: '。',
} as const
