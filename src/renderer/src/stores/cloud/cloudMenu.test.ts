import { expect, it } from 'vitest'
import type { CloudState } from '@bridge/cloud/cloudState'
import type { PermissionCode, UserRole } from '@contract/index'
import { accountMenuRows } from './cloudMenu'

function signedIn(role: UserRole, codes: PermissionCode[], more: Partial<CloudState> = {}) {
  const state: CloudState = {
    mode: 'live',
    connection: 'online',
    session: {
      user: { id: 'u', loginName: 'li', displayName: '李', role, mustChangePassword: false },
      team: { id: 't', code: 'team', name: '团队' },
      printPoint: null,
      serverTime: '2026-03-01T10:00:00.000Z',
    },
    rememberedLoginName: null,
    lastSyncedAt: null,
    pendingRecords: 0,
    lastError: null,
    printerPolicy: { isPrinterMode: false, canEditQty: true, canExport: true },
    permissions: { version: 1, codes, scopeMode: 'all', presetName: '预设', isSuperAdmin: false },
    sharedTemplatesUnseen: 0,
    identity: { kind: 'account', accountKey: 'key' },
    accounts: [],
    localAvailable: true,
    accountLimit: 5,
    pendingRecordsTotal: 0,
  }
  return { ...state, ...more }
}

it.each([
  {
    name: 'a page without a state',
    state: null,
    menu: '登录… (任务列表) (立即同步) - (修改密码) - (切换身份…) (添加账号…) (退出当前账号…)',
  },
  {
    name: 'a designer with rights',
    state: signedIn('designer', ['distributions.view', 'presets.manage', 'print.open_assigned']),
    menu: '(登录…) 发布任务… 任务列表 任务进度 模板分发… 人员与权限 立即同步 - 修改密码 - 切换身份… 添加账号… 退出当前账号…',
  },
  {
    name: 'a printer while it syncs',
    state: signedIn('printer', ['print.open_assigned'], { connection: 'syncing' }),
    menu: '(登录…) 任务列表 共享模板 (立即同步) - 修改密码 - 切换身份… 添加账号… 退出当前账号…',
  },
  {
    name: 'an administrator whose login has run out',
    state: signedIn('admin', [], { connection: 'needs_login' }),
    menu: '登录… 发布任务… 任务列表 任务进度 团队管理 (立即同步) - (修改密码) - 切换身份… 添加账号… 退出当前账号…',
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
