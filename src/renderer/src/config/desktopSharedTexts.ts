/** About the shared projects that the second brand receives onto the desktop. */
export const desktopSharedTexts = {
  saveAsNoPermission:
    '当前账号没有「导出」权限，不能另存为本机工程。需要的话，请让管理员在「人员与权限」里给这个账号打开「导出」。',
} as const
