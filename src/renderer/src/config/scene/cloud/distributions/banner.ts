export const banner = {
  updated: (revision: number) => `共享模板已更新到第 ${revision} 版`,
  updatedNote: '不切换也能继续用当前版本打印，记录会带上当前版本号。',
  switch: '切换到新版本',
  switching: '正在切换…',
  confirmTitle: '切换到新版本',
  confirmBody: (revision: number) => `将打开这个共享模板的第 ${revision} 版。`,
  confirmNotCarried: '切换后将使用办公室发布的新表格，本机对旧版表格的修改不会带入。',
  confirmKeepOld: '当前这一版会先保存在本机；已打印的记录会保留，并标明是哪一版打的。',
  confirm: '切换',
  cancel: '先不切换',
}
