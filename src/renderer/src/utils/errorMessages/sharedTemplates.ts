/*
 * Turns error codes and print blocks of shared templates into advice for the user. An open error
 * passes from the narrowest source to the widest: the desktop write failure, then the table here,
 * then the general cloud texts. Print blocks form a closed set, so they need no such fallback.
 */
import { desktopSharedTexts } from '@/config/desktopSharedTexts'
import { scene } from '@/config/scene'
import { cloudErrorText, type TextsByCode } from './cloudErrors'

export type SharedTemplatePrintBlock = 'disabled' | 'removed' | 'permission'

export const cloudDistributionDisabled =
  '这个共享模板已经被停用，所以不能再下发新版本，接收方也打印不了。要接着用，请让有权限的同事在「模板分发」里先恢复它。'

const cloudSharedTemplateNotCached = '这个共享模板还没下载到本机，请联网后点「立即同步」。'

export const cloudSharedTemplateRemoved =
  '你已不在这个共享模板的接收范围内，不能再打开。请联系办公室。'

const cloudSharedTemplateVersionExpired =
  '你正要打开的这一版已经不是最新版，办公室在这期间又发过新版本。请先点「立即同步」，再重新打开最新的一版；已经打过的记录不受影响。'

/**
 * Missing from the cache and being offline share one text, since the user's remedy is the same.
 */
const OPEN_ERROR_TEXTS: TextsByCode = {
  CACHE_MISSING: cloudSharedTemplateNotCached,
  NETWORK_OFFLINE: cloudSharedTemplateNotCached,
  SHARED_TEMPLATE_REMOVED: cloudSharedTemplateRemoved,
  NOT_FOUND: '找不到这个共享模板，可能已不再分给你。请点「立即同步」刷新列表。',
  PACKAGE_INVALID:
    '共享模板的文件不完整或已损坏。请点「立即同步」重新下载；还不行请联系办公室重新发布。',
  DISTRIBUTION_DISABLED: cloudDistributionDisabled,
  VERSION_CONFLICT: cloudSharedTemplateVersionExpired,
  CLIENT_TOO_OLD: scene.cloud.distributions.clientTooOld,
}

export function cloudSharedTemplateOpenErrorText(code: string): string {
  // The table wins over the general text: CLIENT_TOO_OLD gives the scene's wording for
  // distributions here, not the one of cloudErrorText.
  return OPEN_ERROR_TEXTS[code] ?? cloudErrorText(code, 'sync')
}

/** With the failure that only a shared template received onto the desktop has. */
export function sharedOpenErrorText(code: string): string {
  if (code === 'DESKTOP_SHARED_WRITE_FAILED') return desktopSharedTexts.failed
  return cloudSharedTemplateOpenErrorText(code)
}

/**
 * Record demands a text for each member, so a block added to the union does not compile until it
 * has one here.
 */
const PRINT_BLOCK_TEXTS: Record<SharedTemplatePrintBlock, string> = {
  disabled:
    '办公室已停用这个共享模板，所以不能打印。你可以继续打开查看里面的内容；要接着打，请让办公室先恢复它。',
  removed:
    '你已不在这个共享模板的接收范围内，所以不能打印。请关掉手上的这一份并联系办公室确认；关闭后本机这一份会被清理，已经打过的记录不受影响。',
  permission:
    '你的账号没有打印权限，所以打不了这个共享模板。请联系办公室的管理员，在「人员与权限」里把你的打印权限打开。',
}

export function cloudSharedTemplatePrintBlocked(block: SharedTemplatePrintBlock): string {
  return PRINT_BLOCK_TEXTS[block]
}

/** Why the open task may not be printed. */
export function cloudTaskPrintBlocked(block: SharedTemplatePrintBlock | 'revoked'): string {
  if (block === 'permission')
    return '你的账号没有打印权限，所以打不了这个任务。请联系办公室的管理员，在「人员与权限」里把你的打印权限打开。'
  if (block === 'removed')
    return '这个任务已不再分配给你，所以不能打印。请联系办公室确认；已经打过的记录不受影响。'
  // Reached by 'disabled' as well as 'revoked'; both show the banner's text.
  return scene.cloud.taskBanner.revoked
}
