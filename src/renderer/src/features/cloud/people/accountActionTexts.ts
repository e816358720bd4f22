export interface ConfirmationMessage {
  readonly title: string
  readonly confirm: string
  readonly detail: string
  readonly isDanger?: boolean
}

export const accountActionTexts = Object.freeze({
  role: (name: string, role: string, point?: string) => ({
    title: '确认更改角色',
    confirm: '更改角色',
    detail: `「${name}」将改为${role}${point ? `，所属打印点为「${point}」` : ''}，可用功能会按新角色调整。`,
  }),
  point: (name: string, point: string) => ({
    title: '确认更改打印点',
    confirm: '更改打印点',
    detail: `「${name}」将移到「${point}」，可见任务和共享模板会按新打印点的分配范围更新。`,
  }),
  disable: (name: string) => ({
    title: '确认停用账号',
    confirm: '停用账号',
    detail: `「${name}」会立即退出登录，重新启用前不能登录。`,
    isDanger: true,
  }),
  enable: (name: string) => ({
    title: '确认启用账号',
    confirm: '启用账号',
    detail: `「${name}」可以重新登录，账号会恢复原有的权限与数据范围。`,
  }),
  reset: (name: string) => ({
    title: '确认重置密码',
    confirm: '重置密码',
    detail: `「${name}」的原密码会立即失效。系统会生成临时密码，员工登录后需要设置新密码。`,
  }),
  unbind: (name: string, device: string) => ({
    title: '确认解绑设备',
    confirm: '解绑设备',
    detail: `「${name}」的「${device}」会退出登录并释放设备名额。继续使用这台电脑需要重新登录。`,
    isDanger: true,
  }),
  toast: {
    created: (name: string) => `已创建员工「${name}」，请把临时密码交给本人`,
    roleChanged: (name: string, role: string) => `「${name}」已改为${role}`,
    pointChanged: (name: string, point: string) => `「${name}」已移到「${point}」`,
    disabled: (name: string) => `已停用「${name}」`,
    enabled: (name: string) => `已启用「${name}」`,
    passwordReset: (name: string) => `已重置「${name}」的密码，请把临时密码交给本人`,
    unbound: (device: string) => `已解绑设备「${device}」`,
    batchApplied: (count: number) => `已为 ${count} 名员工更新权限`,
    copied: '临时密码已复制',
    permissionsSaved: (name: string) => `「${name}」的权限已保存`,
    presetSaved: (name: string) => `权限预设「${name}」已保存`,
    presetDeleted: (name: string) => `权限预设「${name}」已删除`,
    pointSaved: '打印点已保存',
  },
  roleColumn: '角色',
  backToList: '返回员工列表',
  resetIntro: (loginName: string) => `账号 ${loginName} 的密码已重置，请把临时密码安全交给员工。`,
  selectAll: '全选',
})
