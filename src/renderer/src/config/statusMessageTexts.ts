/** What banners and the status bar say of themselves, and why a toolbar button is grey. */
export const statusMessageTexts = {
  additional: (count: number) => `还有 ${count} 条提示`,
  collapse: '收起提示',
  details: '完整提示',
  dismiss: '关闭',
  importFailure: '导入失败',
  initializing: '工程正在载入，请稍候。',
  busy: '工程正在处理其他操作，请稍候。',
  editing: '请先完成当前单元格的编辑。',
  printing: '上一份打印正在准备或提交，请稍候。',
  jobOpen: '上一份打印还没有结束，请等它完成；如果已经暂停，请先点「继续」或「停止」。',
  overtaken: '数据刚刚有变化，这次没有打印。请核对后重新开始。',
  mainWindowAsking:
    '主窗口有一个问题在等您回答，这次没有打印。请先到主窗口回答，再回到这里重新开始。',
  mainWindowSilent:
    '主窗口没有响应，无法确认这里是不是最新的数据，这次没有打印。请等主窗口恢复后重新开始。',
  jobEnded: '这次打印已经结束，后面的标签没有发送。请核对已打印的标签，再打印剩下的。',
} as const
