/** About following a shared template to its newest revision. */
export const autoSwitchTexts = {
  switched: (name: string, revision: number) =>
    `共享模板「${name}」已自动更新到第 ${revision} 版，数量以办公室的新表格为准，打之前请核对。`,
  pendingNote:
    '当前表格里有填了还没打的数量。打完这一批、数量归零后会自动切换；也可以现在手动切换。',
  printTitle: (latestRevision: number) => `办公室已发布第 ${latestRevision} 版`,
  printBody: (openedRevision: number) =>
    `你现在打开的是第 ${openedRevision} 版。建议先切换到新版再打印。`,
  printNotCarried: '切换后以办公室的新表格为准，你在当前这一版里填的数量和修改不会带过去。',
  printCancel: '取消',
  printKeepOld: '仍按旧版打印',
  printSwitch: '切换到新版',
  printSwitching: '正在切换…',
  switchedBeforePrint: (revision: number) => `已切换到第 ${revision} 版，请核对数量后再打印。`,
} as const
