export const proMenu = {
  templateLibrary: '合规模板库…',
  templateLock: '模板密码锁…',
  printStats: '打印统计…',
}
