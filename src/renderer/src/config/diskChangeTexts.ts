/** For an open project whose file was changed or removed by somebody else. */
export const diskChangeTexts = {
  updated: '文件已更新为最新版本',
  changed: '磁盘上的文件已从别处更新',
  missing: '文件已被移走或删除',
  bannerChanged: '你可以载入磁盘上的新版，或把当前内容另存为新文件。',
  bannerMissing: '当前内容仍在软件里，可以另存为新文件。',
  /** For a print operator, who has no other place. */
  bannerChangedHere: '你可以载入磁盘上的新版。',
  bannerMissingHere: '当前内容仍在软件里，保存时可以放回原位置。',
  conflictTitle: '这个文件在别处被更新了',
  conflictBody: (fileName: string) =>
    `「${fileName}」在你打开之后被其他程序或资料库同步改过。直接保存会覆盖那份新内容。`,
  missingBody: (fileName: string) =>
    `「${fileName}」已被移走或删除。你可以把当前内容另存为新文件。`,
  missingBodyHere: (fileName: string) =>
    `「${fileName}」已被移走或删除。你可以把当前内容放回原位置。`,
  reload: '载入新版',
  saveAs: '另存为…',
  overwrite: '仍然覆盖',
  putBack: '放回原位置',
  cancel: '取消',
  ignore: '忽略',
  discardTitle: '放弃未保存的修改？',
  discardBody: '载入磁盘上的新版后，当前未保存的修改会丢失。',
  chooseDifferentPath: '请选择不同的文件名或位置，保留原文件里的新版。',
  reopenForPermissions: '磁盘上的文件属于另一份云端工程，请使用「打开」重新载入并核对权限。',
  actionFailed: '操作未完成，当前工程仍保留。请检查文件是否可用后再试。',
} as const
