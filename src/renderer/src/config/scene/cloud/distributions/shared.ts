import { labelNoun } from '../../brandWording'

export const shared = {
  title: '共享模板',
  entryLabel: '共享模板',
  entryChoose: '选择共享模板',
  entryHint: '打开销售方长期提供的模板',
  newDot: '有新收到或更新的共享模板',
  intro:
    '销售方长期提供的模板和表格，可以反复打开打印；打印后数量归零只改本机这一份，不影响办公室和其他打印点。',
  searchPlaceholder: '搜索共享模板名称',
  searchLabel: '搜索共享模板',
  syncNow: '立即同步',
  syncing: '正在同步…',
  syncedLine: (lastSync: string | null) => (lastSync === null ? '已连接' : `已同步 ${lastSync}`),
  offlineLine: (lastSync: string | null) =>
    lastSync === null ? '离线' : `离线 · 最后同步于 ${lastSync}`,
  loading: '正在读取共享模板…',
  empty: '还没有收到共享模板。',
  searchEmpty: '没有符合条件的共享模板。',
  close: '关闭',
  opening: '正在打开…',
  currentBadge: '正在使用',
  updatedBadge: '有新版',
  newBadge: '新',
  notCached: '未下载',
  columns: {
    name: '名称',
    label: `${labelNoun}尺寸`,
    rows: '表格行数',
    publisher: '发布方',
    revision: '版本',
    updatedAt: '更新时间',
    status: '状态',
  },
  notCachedHint: '还没下载到本机，需要联网同步后才能打开',
  disabledHint: '办公室已停用，可以打开查看，不能打印',
  openHint: '点一下打开，打印后它仍会保留在这里',
}
