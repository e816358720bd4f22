import { brand } from '@brands/registry'
import { namedRows } from './namedRows'

const SUBJECTS = {
  task: '任务',
  shared: brand.features.sharedOntoDesktop ? '桌面上的共享工程' : '共享模板',
}

interface RevisionChange {
  readonly kind: keyof typeof SUBJECTS
  readonly revision: number
  readonly keptRows: number
  readonly renewedRows: number
  readonly isTemplateChanged: boolean
  readonly handedOver?: number
}

/** What a new revision of the office's does to work that has begun. */
export const revisionTexts = {
  /** Before the switch. */
  rule: '你的数量和勾选都会保留，办公室改过数量的行按新数量来。已经打出的标签如果内容改了，切换后会告诉你是哪几行。',
  merged(change: RevisionChange): string {
    const { kind, revision, keptRows, renewedRows, isTemplateChanged, handedOver = 0 } = change
    if (handedOver > 0) return `这一单在这台电脑上已经打了 ${handedOver} 张，表格里是还没打的数量。`
    const rows = [
      renewedRows > 0 && `${renewedRows} 行改过或新增`,
      keptRows > 0 && `${keptRows} 行没有变`,
    ].filter(Boolean)
    const template = isTemplateChanged ? '标签模板也改过，接下来打印的是新样式。' : ''
    return `${SUBJECTS[kind]}已更新到第 ${revision} 版：${rows.join('，')}。${template}`
  },
  /** `rowNumbers` as the sheet shows them. */
  olderLabels(rowNumbers: readonly number[], pieces: number): string {
    return `${namedRows(rowNumbers)}已打出的 ${pieces} 张标签还是旧内容。`
  },
  reprint: '重打这些标签',
  printAll: '全部重打',
  printAllTitle: '所有行换成办公室的数量，已经打出的也重新打',
  allTaken: '所有行都换成了办公室的数量，请核对后再打印。点错了可以撤销。',
  notTaken: '没有读到办公室发来的数量，表格没有改动。请检查网络后再试。',
  dismiss: '知道了',
}
