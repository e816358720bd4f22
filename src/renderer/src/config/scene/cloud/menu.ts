export const menu = {
  cloudLogin: '登录…',
  cloudPublish: '发布任务…',
  cloudTasks: '任务列表',
  cloudProgress: '任务进度',
  cloudTeam: '团队管理',
  cloudSync: '立即同步',
  cloudChangePassword: '修改密码',
  cloudSwitchAccount: '切换身份…',
  cloudAddAccount: '添加账号…',
  cloudLogout: '退出当前账号…',
}

/** Why an entry is grey. */
export const menuBlocked = {
  cloudPublish: '当前账号没有发布任务的权限。需要的话，请让管理员在「人员与权限」里给你加上。',
  cloudProgress: '当前账号没有查看任务进度的权限。需要的话，请让管理员在「人员与权限」里给你加上。',
}

export type CloudMenuTextKey = keyof typeof menu
