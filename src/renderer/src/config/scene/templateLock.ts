export const templateLock = {
  locked: '模板已锁定，不能修改。请先输入密码解锁。',
  emptyPassword: '密码不能为空。',
  wrongPassword: '密码不正确，模板仍保持锁定。',
  cryptoUnavailable: '当前环境无法安全处理模板密码，请重启软件后再试。',
  cannotRecover: '模板密码无法找回；如忘记密码，只能新建模板重新排版。',
  forgotten:
    '如果忘记了密码：到「模板设计」按 Ctrl+A 全选这个模板的元素、Ctrl+C 复制，再新建一个模板按 Ctrl+V 粘贴，位置不变，可以照常修改。',
  manageBlocked:
    '这个模板已锁定，不能改名、改尺寸或删除。请先到「模板 → 模板密码锁…」输入密码解锁。',

  dialog: {
    lockTitle: '锁定模板',
    unlockTitle: '解锁模板',
    target: (templateName: string) => `模板：${templateName}`,
    lockIntro: '锁定后，这个模板的元素、尺寸、名称都不能修改，也不能删除；打印不受影响。',
    unlockIntro: '这个模板已锁定。输入锁定时设的密码即可解锁，解锁后可以照常修改。',
    password: '密码',
    confirmPassword: '再输一遍',
    mismatch: '两次输入的密码不一样。',
    lock: '锁定',
    unlock: '解锁',
    working: '正在处理…',
    cancel: '取消',
    locked: (templateName: string) => `已锁定模板「${templateName}」`,
    unlocked: (templateName: string) => `已解锁模板「${templateName}」`,
  },
}
