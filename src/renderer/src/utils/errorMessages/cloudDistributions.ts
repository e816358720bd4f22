/*
 * Finds the text for an error code that came up while a shared template was managed or published.
 * Codes with a text of their own read the same in both modes; for the others the mode decides
 * between the failed publication and the common cloud texts.
 */
import { cloudServerName, scene } from '@/config/scene'
import { cloudErrorText, type TextsByCode } from './cloudErrors'
import { sendDiagnostics } from './sendDiagnostics'
import { cloudDistributionDisabled, cloudSharedTemplateRemoved } from './sharedTemplates'

export const cloudDistributionPublishFailed = `这次分发没有发布成功，接收方还看不到任何新内容。请确认这台电脑能上网，再点一次发布按钮；仍然不行${sendDiagnostics}`

const cloudDistributionPackageIncomplete = `这次分发没有发布成功：打包出来的模板或表格资料不完整。请回到工程里确认模板和表格都正常，再发布一次；仍然不行${sendDiagnostics}`

/**
 * These go before the common texts. For NAME_TAKEN the common table only asks for another name,
 * while this one also points to publishing a new version of the existing template.
 */
const DISTRIBUTION_ERROR_TEXTS: TextsByCode = {
  NAME_TAKEN:
    '已经有一份同名的共享模板。要更新内容，请在原来那一份上点「发布新版本」；或者换一个名称。',
  VERSION_CONFLICT:
    '这份共享模板刚被其他同事发布了新版本，你手上还是旧数据。请返回列表刷新后再试。',
  MAYBE_PUBLISHED: `没有等到${cloudServerName}的答复，接收方可能已经看到新内容了。请联网后先到列表里看看，没有再发布。`,
  CONTENT_TOO_LARGE: cloudErrorText('CONTENT_TOO_LARGE', 'sync'),
  DISTRIBUTION_DISABLED: cloudDistributionDisabled,
  SCOPE_FORBIDDEN:
    '这份共享模板还分给了你数据范围以外的打印点，所以不能由你修改。请让能管理全部接收方的同事来操作。',
  PERMISSION_ESCALATION:
    '不能把超出你自己权限或数据范围的接收方限制交给别人，所以这次改动没有保存。请缩小选择后重试。',
  FORBIDDEN: '当前账号没有做这件事的权限。需要这项权限，请让管理员在「人员与权限」里给你加上。',
  NOT_FOUND:
    '要操作的共享模板、版本或打印点已经不在了，可能是别的同事刚改过。请返回列表刷新后再试。',
  VALIDATION_FAILED: '填写的内容不完整，或者接收范围不符合要求，请检查后重试。',
  SHARED_TEMPLATE_REMOVED: cloudSharedTemplateRemoved,
  CLIENT_TOO_OLD: scene.cloud.distributions.clientTooOld,
  PACKAGE_INVALID: cloudDistributionPackageIncomplete,
}

export function cloudDistributionErrorText(
  code: string,
  mode: 'manage' | 'publish' = 'manage',
): string {
  const text = DISTRIBUTION_ERROR_TEXTS[code]
  if (text !== undefined) return text
  // In publish mode even a code that has a common text, such as NETWORK_OFFLINE, ends in the
  // publishing text, because the user must learn that receivers see nothing new.
  return mode === 'publish' ? cloudDistributionPublishFailed : cloudErrorText(code, 'sync')
}
