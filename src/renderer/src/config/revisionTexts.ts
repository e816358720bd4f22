import { brand } from '@brands/registry'

const SUBJECTS = {
  task: '任务',
  shared: brand.features.sharedOntoDesktop ? '桌面上的共享工程' : '共享模板',
}

/** What a new revision of the office's does to work that has begun. */
export const revisionTexts = {
  /** Before the switch. */
  rule: '办公室没改过的行会保留数量和勾选，改过的行要按新版重新打印。模板改过，或者这一单已经打完时，所有行都按新版来。',
  carried: (kind: keyof typeof SUBJECTS, revision: number, kept: number, renewed: number) => {
    const rows = [
      kept > 0 && `${kept} 行保留了原来的数量`,
      renewed > 0 && `${renewed} 行要按新版重新打印`,
    ]
    return `${SUBJECTS[kind]}已更新到第 ${revision} 版：${rows.filter(Boolean).join('，')}。`
  },
  dismiss: '知道了',
}
