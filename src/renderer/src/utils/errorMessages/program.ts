/*
 * Holds the texts for failures of the program itself: updates, the diagnostics file and errors
 * nobody foresaw. They are fixed strings, except that the update text depends on which stage
 * failed.
 */
import type { UpdateStatus } from '@/core/updateStatus'
import { sendDiagnostics } from './sendDiagnostics'

type UpdateFailureReason = Extract<UpdateStatus, { phase: 'failed' }>['reason']

/**
 * CHECK_FAILED gets the text about looking up a version; whatever other reason the union holds
 * counts as a failed download.
 */
export function updateFailed(reason: UpdateFailureReason): string {
  return reason === 'CHECK_FAILED'
    ? '没能查到新版本的信息，可能是这台电脑暂时上不了网，或者网络限制了访问。软件本身不受影响，可以继续正常使用。需要更新的话，请点「打开下载页」，在浏览器里手动下载新版本。'
    : '新版本没有下载完成，可能是下载中途断网，或者磁盘剩余空间不够放下安装包。软件本身不受影响，可以继续正常使用。请稍后再试一次，或者点「打开下载页」，在浏览器里手动下载新版本。'
}

export const diagnosticsExportFailed =
  '诊断信息没有保存成功，可能是磁盘空间不足，或者所选文件夹没有写入权限。请换一个位置（例如桌面）再导出一次。'

export const diagnosticsRevealFailed =
  '诊断文件已经生成，但没能自动打开它所在的文件夹。这通常是系统的文件资源管理器暂时没有响应。请复制上面显示的完整路径，粘贴到文件资源管理器的地址栏里打开。'

/** For a thrown error, or a request that failed without a code of its own. */
export const unexpectedError = `出现了一个意料之外的问题，操作没有完成。你当前的数据没有丢失。${sendDiagnostics}`
