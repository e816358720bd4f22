import { expect, it } from 'vitest'
import { accountMenuRows } from './cloudMenu'
import { signedIn } from './testing/signedIn'

it.each([
  {
    name: 'a page without a state',
    state: null,
    menu: '登录… (任务列表) (立即同步) - (修改密码) - (切换身份…) (添加账号…) (退出当前账号…)',
  },
  {
    name: 'a designer with rights',
    state: signedIn('designer', ['distributions.view', 'presets.manage', 'tasks.publish']),
    menu: '(登录…) 发布任务… 任务列表 (任务进度) 模板分发… 人员与权限 立即同步 - 修改密码 - 切换身份… 添加账号… 退出当前账号…',
  },
  {
    name: 'a designer with rights over people, whose list the service shows to administrators alone',
    state: signedIn('designer', ['people.view', 'people.edit', 'tasks.publish']),
    menu: '(登录…) 发布任务… 任务列表 (任务进度) 立即同步 - 修改密码 - 切换身份… 添加账号… 退出当前账号…',
  },
  {
    name: 'a printer while it syncs',
    state: signedIn('printer', ['print.open_assigned'], { connection: 'syncing' }),
    menu: '(登录…) 任务列表 共享模板 (立即同步) - 修改密码 - 切换身份… 添加账号… 退出当前账号…',
  },
  {
    name: 'an administrator whose login has run out',
    state: signedIn('admin', [], { connection: 'needs_login' }),
    menu: '登录… (发布任务…) 任务列表 (任务进度) 团队管理 (立即同步) - (修改密码) - 切换身份… 添加账号… 退出当前账号…',
  },
  {
    name: 'the local identity',
    state: signedIn('admin', ['distributions.view'], {
      connection: 'logged_out',
      session: null,
      identity: { kind: 'local' },
    }),
    menu: '登录… (任务列表) (立即同步) - (修改密码) - 切换身份… 添加账号… (退出当前账号…)',
  },
])('the account menu of $name', ({ state, menu }) => {
  const rows = accountMenuRows(state).map((row) => {
    if (row.kind === 'separator') return '-'
    return row.disabled ? `(${row.label})` : row.label
  })
  expect(rows.join(' ')).toBe(menu)
})
