/** About the shared projects that the second brand receives onto the desktop. */
export const desktopSharedTexts = {
  updateFailed: '已打开最新版，桌面文件未能更新。请检查桌面文件后，在「共享模板」重新接收。',
  openedAsLocalCopy:
    '这份共享工程不是发给当前账号的，已按本机副本打开，打印记录不会回传。需要留着请用「另存为」。',
  saveAsNoPermission:
    '当前账号没有「导出」权限，不能另存为本机工程。需要的话，请让管理员在「人员与权限」里给这个账号打开「导出」。',
} as const
