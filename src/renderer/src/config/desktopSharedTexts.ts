/** About the shared projects that the second brand receives onto the desktop. */
export const desktopSharedTexts = {
  intro: '点「接收」后，共享工程会保存到桌面并在软件里打开；以后发布新版时会更新这同一个文件。',
  receive: '接收',
  receiveOrOpen: '接收或打开',
  failed: '未能保存或打开桌面上的共享工程。请确认桌面文件夹能保存文件，再到「共享模板」重新接收。',
  updated: (revision: number) => `桌面上的共享工程已更新到第 ${revision} 版。`,
  acknowledge: '我知道了',
  switchAndDiscard: '换成新版（本地改动丢弃）',
  saveCopyThenSwitch: '先另存为本机工程，再换新版',
  updateFailed: '已打开最新版，桌面文件未能更新。请检查桌面文件后，在「共享模板」重新接收。',
  openedAsLocalCopy:
    '这份共享工程不是发给当前账号的，已按本机副本打开，打印记录不会回传。需要留着请用「另存为」。',
  saveAsNoPermission:
    '当前账号没有「导出」权限，不能另存为本机工程。需要的话，请让管理员在「人员与权限」里给这个账号打开「导出」。',
} as const
