export const login = {
  title: '登录专业版',
  intro: '账号由你们公司的管理员开通，形如「公司代号-名字」。',
  loginNameLabel: '账号',
  loginNamePlaceholder: '例如 yunshan-chen',
  passwordLabel: '密码',
  remember: '记住账号',
  rememberHint: '只记账号，不记密码',
  submit: '登录',
  submitting: '正在登录…',
  cancel: '取消',
  footer: '第一次登录需要联网，之后断网也能打印已下载的任务',
}
