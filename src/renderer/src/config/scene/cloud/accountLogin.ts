export const accountLogin = {
  addTitle: '添加销售方账号',
  addIntro: '登录另一家销售方给你的账号。登录成功后会切换到这一家。',
  reloginTitle: '重新登录当前账号',
  reloginIntro: '账号名已填好，请联网输入密码恢复同步。已缓存的任务仍可离线打印。',
  replaceTitle: '确认替换账号',
  replaceLine: (loginName: string) => `将替换本机上的 ${loginName}。`,
  replacePending: (count: number) =>
    `该账号还有 ${count} 条打印记录待上传，替换后这些记录仍保留在这家销售方的本机缓存中。`,
  replaceConfirm: '确认替换',
  checkFailed: '暂时无法检查这个账号，请确认联网后重试。',
  limit: (limit: number) =>
    `这台电脑最多保留 ${limit} 个销售方账号。请先切换到不再使用的账号，再选择「退出当前账号」。`,
  addedButNotSwitched: '账号已添加，但你取消了关闭当前工程，所以暂未切换。',
  addedWhilePrinting: '账号已添加。正在打印，打印结束或停止后再切换到这个账号。',
}
