/** The print log dialog. The keys of the three states are the values that a record stores. */
export const printLogs = {
  toolbarButton: '打印记录',
  title: '打印记录',
  empty: '还没有打印记录。打印之后这里会显示每一批的记录。',
  time: '时间',
  template: '模板',
  pieces: '张数',
  status: '状态',
  templateDeleted: '模板已删除',
  completed: '已完成',
  stopped: '已停止',
  failed: '失败',
  reprint: '补打',
  /** Stands beside the button until a record is chosen. */
  reprintHint: '点选一条记录，就能补打其中的标签。',
  close: '关闭',
  piecesCompleted: (count: number) => `${count} 张`,
  piecesMismatch: (planned: number, submitted: number) =>
    `计划 ${planned} 张，实际提交 ${submitted} 张`,
}
