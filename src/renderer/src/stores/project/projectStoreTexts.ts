/** Why a save or an opening did not take place. */
export const projectStoreTexts = {
  saveBusy: (fileName: string) =>
    `「${fileName}」没有保存：软件正在处理别的事（例如自动更新产品资料），请过几秒再点一次保存。`,
  // The reason can be empty, because a project that is a shared link may not be saved although no
  // guard has a message; the colon would then introduce nothing.
  saveNotAllowed: (fileName: string, reason: string) =>
    reason === '' ? `「${fileName}」现在不能保存。` : `「${fileName}」现在不能保存：${reason}`,
  openBusy: (fileName: string) =>
    `没有打开「${fileName}」：软件正在处理别的事（例如自动更新产品资料），请过几秒再打开一次。`,
  openEdited: (fileName: string) =>
    `没有打开「${fileName}」：读取文件时，当前工程又有了改动。请再打开一次。`,
  templateBlocked: (fileName: string) =>
    `没有打开模板「${fileName}」：打印员模式下不能导入模板，模板请让办公室修改后重新下发。`,
} as const
