export const team = {
  title: '团队管理',
  tabs: { accounts: '账号', printPoints: '打印点' },
  close: '关闭',
  loading: '正在读取团队资料…',
}
