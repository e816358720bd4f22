export const detail = {
  title: (displayName: string) => `${displayName}的权限`,
  preset: '权限预设',
  presetHint: '更换预设不会清除个人例外。',
  source: {
    preset: '来自预设',
    personal_allow: '个人允许',
    personal_deny: '个人禁止',
    none: '未授予',
  },
  choice: { inherit: '跟随预设', allow: '个人允许', deny: '个人禁止' },
  finalAllowed: '最终允许',
  finalDenied: '最终禁止',
  blocked: { identity: '身份不支持', print_point: '打印点已关闭' },
  clearOverrides: '清除个人例外',
  scopeTitle: '数据范围',
  finalTitle: '最终有效权限',
  effectiveCount: (granted: number, total: number) => `保存后：最终允许 ${granted} / ${total} 项`,
  diff: (added: number, removed: number, scopeChanged: boolean) =>
    `保存后新增 ${added} 项、移除 ${removed} 项${scopeChanged ? '，数据范围会变化' : ''}。`,
  selfWarning: '你正在编辑自己的权限。若这会让团队失去最后一名超级管理员，系统会拒绝保存。',
  superAdminWarning: '此员工当前是超级管理员。团队必须始终保留至少一名超级管理员。',
  saved: '权限已保存，并已刷新员工、预设和当前账号权限。',
}
