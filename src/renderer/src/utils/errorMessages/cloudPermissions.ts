/*
 * Words the refusals that meet an administrator who changes members, permissions or presets. It
 * has one table and does not fall back to the common cloud texts: a code outside the table gets a
 * sentence that supposes an unstable network.
 */
import { cloudServerName, scene, supportParty } from '@/config/scene'
import type { TextsByCode } from './cloudErrors'
import { sendDiagnostics } from './sendDiagnostics'

export const cloudPermissionChanged =
  '你的操作权限刚被管理员调整过，表格能不能改、能不能导出已经按新权限生效。界面已经刷新；不清楚少了哪一项时，请让管理员在「人员与权限」里看你的最终有效权限。'

/**
 * Stands for two codes, SERVICE_UNAVAILABLE and RATE_LIMITED, and therefore names both causes.
 */
const serviceUnavailable = `${cloudServerName}暂时不可用，或者操作太频繁，这次改动没有保存。请过一分钟再试。`

const PERMISSION_ERROR_TEXTS: TextsByCode = {
  FORBIDDEN:
    '当前账号没有执行这项操作的权限，页面会按最新权限刷新。需要这项权限，请让管理员在「人员与权限」里给你加上。',
  SCOPE_FORBIDDEN:
    '要调整的员工或打印点不在你的数据范围内，所以这次改动没有生效。请让能管理全部打印点的同事来操作。',
  PERMISSION_ESCALATION:
    '不能把自己没有的权限或数据范围授予别人，所以这次改动没有保存。请缩小选择后重试。',
  LAST_ADMIN:
    '团队必须始终保留至少一名超级管理员，所以这次改动没有保存。请先指派另一名超级管理员，再回来调整这一名。',
  PRESET_BUILTIN_READONLY:
    '内置预设只能查看和复制，不能改名、编辑或删除。需要不一样的组合，请点「复制」建一个自定义预设，再在它上面改。',
  PRESET_IN_USE:
    '还有员工在用这个预设，所以不能删除。请先在「员工」页签把这几名员工换到别的预设，再回来删除它。',
  VERSION_CONFLICT:
    '这份权限刚被其他管理员改过，你手上还是旧数据，所以这次改动没有保存。请重新读取一次，看清当前权限后再改。',
  NAME_TAKEN: '已经有一个同名的预设，请换一个名称再保存。',
  LOGIN_NAME_TAKEN: '这个登录账号已被占用，所以员工没有创建。请换一个账号名后缀再试。',
  QUOTA_ACCOUNTS: `团队的账号数量已经到了上限，所以这次改动没有保存。需要更多账号，请联系${supportParty}。`,
  NOT_FOUND: '要操作的员工或预设已经不在了，可能是别的管理员刚处理过。请重新读取一次列表再试。',
  NETWORK_OFFLINE: `连不上${cloudServerName}，这次改动没有保存。请确认这台电脑能上网后重试；已经下载到本机的任务和共享模板照常能打印。`,
  SERVICE_UNAVAILABLE: serviceUnavailable,
  RATE_LIMITED: serviceUnavailable,
  VALIDATION_FAILED: '填写的内容不完整，或者数据范围无效，请检查后重试。',
  CLIENT_TOO_OLD: scene.cloud.permissions.clientTooOld,
}

/**
 * A refusal with a definite cause needs its own entry, or the user is told to try again later,
 * which would not help. LOGIN_NAME_TAKEN, for instance, has to lead to another account name.
 */
export function cloudPermissionErrorText(code: string): string {
  return (
    PERMISSION_ERROR_TEXTS[code] ??
    `这次操作没有完成，可能是刚才网络不稳。请稍后重试；一直不行${sendDiagnostics}`
  )
}
