/** Clearing the printed quantities after a job. */
export const autoClear = {
  undoLabel: '打印后数量归零',
  resultCleared: (count: number) => `已把 ${count} 行的数量归零，按 Ctrl+Z 可撤销`,
  resultRemainingAlso: (count: number) => `另有 ${count} 行改成了剩余数量`,
  resultRemainingOnly: (count: number) => `已把 ${count} 行的数量改成剩余数量，按 Ctrl+Z 可撤销`,
  resultSkipped: (count: number) => `${count} 行在打印过程中被改过，没有归零`,
  resultUnresolved: (count: number) => `${count} 行没能算出剩余数量，保持原样`,
  resultSeparator: '；',
  messageSeparator: '。',
  previewPrefix: '预览打印：',
  previewWindowHint: '主窗口里已打的行会自动归零，可在主窗口按 Ctrl+Z 撤销。',
  logs: {
    handlePreviewResultFailed: '处理预览打印结果失败',
    applyFailed: '打印后数量归零失败',
  },
}
