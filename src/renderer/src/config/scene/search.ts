export const search = {
  label: '搜索',
  placeholder: '搜索内容',
  notFound: '没找到',
  total: (matchCount: number) => `共 ${matchCount} 个`,
  counter: (position: number, matchCount: number) => `第 ${position} 个 / 共 ${matchCount} 个`,
  noQtyColumn: '未指定打印数量列',
  revealedHiddenRow: '该行当前被筛选隐藏，已为你临时显示',
  dialogTitle: '查找',
  previous: '上一个',
  next: '下一个',
  close: '关闭',
  dialogHint:
    '回车跳到下一个匹配行，Shift + 回车跳到上一个；跳转后光标已在数量列，可直接输入数量。Esc 关闭并清除高亮。',
}
