import { labelNoun } from '../brandWording'

export const taskBanner = {
  datasetUpdated: (versionNo: number) => `${labelNoun}资料已更新到第 ${versionNo} 版`,
  templateUpdated: (versionNo: number) => `模板已更新到第 ${versionNo} 版`,
  bothUpdated: (datasetNo: number, templateNo: number) =>
    `任务已更新：资料第 ${datasetNo} 版、模板第 ${templateNo} 版`,
  revisionUpdated: (revision: number) => `任务已更新到第 ${revision} 版`,
  keepNote: '切换后，已打的记录会保留，办公室能看到。',
  switch: '切换到新版本',
  switching: '正在切换…',
  revoked: '办公室已撤回这个任务，不能再打印。',
  revokedNote: '有疑问请联系办公室。',
  surplus: (planned: number, printed: number, due: number) =>
    `这个任务预填 ${planned} 张，已经打了 ${printed} 张。现在开始会再打 ${due} 张。`,
  confirmTitle: '切换到新版本',
  confirmBody: (revision: number) =>
    `将打开这个任务的第 ${revision} 版。当前的数量会先保存；已打的记录会保留，办公室能看到。`,
  printedBefore: (pieces: number) =>
    `新版本用办公室的表格，已经打过的 ${pieces} 张不会从里面扣掉。`,
  confirm: '切换',
  cancel: '先不切换',
}
