import { cloudRoleNames } from '../brandWording'

export const identity = {
  label: '当前身份',
  local: '本机文件',
  none: '未选择身份',
  addAccount: '添加账号…',
  close: '关闭',
  switchTitle: '切换身份',
  role: cloudRoleNames,
  pending: (count: number) => `待上传 ${count} 条`,
  pendingTotal: (count: number) => `全部账号待上传 ${count} 条`,
  pendingDetails: '分账号待上传明细',
  newContent: '有新内容',
  needsLogin: '需要重新登录',
  switching: '正在切换…',
  printingBlocked: '正在打印，打印结束或停止后再切换身份。',
  switchFailed: '身份没有切换成功，请重试。',
  revokedTitle: '当前账号已退出',
  revoked: '这个账号已被办公室停用或解绑，已关闭它的工程。其他销售方账号不受影响。',
  revokedKept:
    '这个账号已被办公室停用或解绑。打开着的工程保留了下来，可以继续编辑和保存。其他销售方账号不受影响。',
  logoutTitle: '退出当前账号',
  logoutAccount: (teamName: string, loginName: string) =>
    `只退出 ${teamName} 的账号 ${loginName}，其他销售方账号不受影响。`,
  logoutPending: (count: number) =>
    `这个账号还有 ${count} 条打印记录没上传。退出后它们会留在这台电脑上，下次用同一个账号登录会自动补传。`,
  confirmLogout: '退出这个账号',
  localHint: '本机文件：这里打开的是你自己的工程，不是销售方下发的资料',
}
