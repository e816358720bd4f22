export const syncStatus = {
  synced: (lastSync: string | null) => (lastSync === null ? '已连接' : `已同步 ${lastSync}`),
  syncing: '正在同步…',
  offline: (lastSync: string | null) =>
    lastSync === null ? '离线' : `离线 · 最后同步于 ${lastSync}`,
  needsLogin: '登录已失效，点此重新登录',
  pending: (count: number) => `待上传 ${count} 条`,
  syncNow: '立即同步',
  syncNowHint: '拉取新任务、上传打印记录',
  offlineHint: '断网照样能打已下载的任务，打印记录联网后自动补传',
}
