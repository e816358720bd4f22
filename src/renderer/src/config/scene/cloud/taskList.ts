const namedVersion = (name: string, versionNo: number) => `${name} · 第 ${versionNo} 版`

export const taskList = {
  title: '任务列表',
  openIntro: '点一个任务就能打开它，然后开始打印。',
  progressIntro: '点一个任务，查看它的打印进度。',
  searchPlaceholder: '搜索任务名、模板或资料',
  searchLabel: '搜索任务',
  columns: {
    name: '任务',
    template: '模板',
    dataset: '资料版本',
    planned: '预填总张数',
    printed: '已打张数',
    status: '状态',
    publishedAt: '发布时间',
  },
  datasetVersion: namedVersion,
  templateVersion: namedVersion,
  versionNo: (versionNo: number) => `第 ${versionNo} 版`,
  plannedBlank: '现场填写',
  plannedUnknown: '—',
  status: {
    not_started: '未开始',
    in_progress: '进行中',
    completed: '已完成',
    revoked: '已撤回',
  },
  opening: '正在打开…',
  openingGoesOn: '还在下载，下载完会自动打开。',
  currentBadge: '当前打开',
  newBadge: '新',
  revokedHint: '办公室已撤回这个任务，不能再打开',
  progressHint: '点击查看这个任务的打印进度',
  openHint: '点击打开这个任务',
  progressAria: (printedPieces: number, plannedPieces: number | null) =>
    plannedPieces === null
      ? `已打 ${printedPieces} 张`
      : `已打 ${printedPieces} 张，预填 ${plannedPieces} 张`,
  empty: '办公室还没有给你发布任务。发布后点「立即同步」就能看到。',
  searchEmpty: '没有找到匹配的任务，换个关键字试试，或清空搜索框。',
  loading: '正在读取任务列表…',
  offlineLine: (lastSync: string | null) =>
    lastSync === null ? '离线 · 还没有同步过' : `离线 · 最后同步于 ${lastSync}`,
  syncedLine: (lastSync: string | null) =>
    lastSync === null ? '还没有同步过' : `最后同步于 ${lastSync}`,
  syncNow: '立即同步',
  syncing: '正在同步…',
  close: '关闭',
}
