const BYTES_PER_MEGABYTE = 1_048_576

export const update = {
  availableLabel: '发现新版本',
  readyLabel: '新版本已下载完成',
  failedLabel: '更新没有完成',
  newVersion: (version: string) => `新版本 ${version}`,
  currentVersion: (version: string) => `当前版本 ${version}`,
  notesTitle: '这一版改了什么',
  noNotes: '这一版没有附更新说明。',
  downloading: '正在下载新版本',
  downloadedDetail: (doneBytes: number, totalBytes: number) =>
    `已下载 ${formatMegabytes(doneBytes)} / ${formatMegabytes(totalBytes)}`,
  readyHint: '重启软件就会装上新版本。安装时 Windows 会弹出一次权限确认，点「是」即可。',
  portableHint:
    '你用的是免安装版，它不能自动更新。请到下载页取新的压缩包，解压后替换掉现在这个文件夹。',
  downloadHint: '更新包比较大，下载期间可以继续用软件，下载完再重启安装。',
  openDownloadPage: '打开下载页',
  close: '关闭',
  laterRestart: '稍后重启',
  restartNow: '立即重启安装',
  background: '后台下载',
  later: '稍后再说',
  download: '立即更新',
}

/** A server that names no length leaves the total unknown, which must not read "NaN MB". */
function formatMegabytes(bytes: number) {
  const known = Number.isFinite(bytes) && bytes >= 0 ? bytes : 0
  return `${(known / BYTES_PER_MEGABYTE).toFixed(1)} MB`
}
