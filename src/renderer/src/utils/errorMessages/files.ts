/*
 * Words the failures of opening, saving, importing and backing up files. A table links each error
 * code to a function that builds the sentence from the file name and from whether the user can
 * save elsewhere. fileErrorMessage goes through that table, while autosaveFailed builds one
 * sentence of its own around a cause picked by code.
 */
import type { FileErrorCode } from '@/core/fileErrorCode'
import { sendDiagnostics } from './sendDiagnostics'

/**
 * Texts that do not depend on canSaveAs simply leave the parameter out; those that do take it as
 * true when it is not given.
 */
type FileText = (fileName: string, canSaveAs?: boolean) => string

export const fileCannotOpen: FileText = (fileName) =>
  `打不开文件「${fileName}」。这个文件可能已被移动、删除，或正被其他程序占用。请确认文件还在原位置，或从「文件 → 最近打开」里选择其他文件。`

export const fileUnrecognizable: FileText = (fileName) =>
  `文件「${fileName}」的内容无法识别，它可能不是本软件生成的文件，或者已损坏。如果这是重要文件，请在同目录下找找有没有自动保存的备份文件。`

/** Whoever prints for others has no "另存为": his advice ends with the place that he has. */
const diskWriteFailed: FileText = (fileName, canSaveAs = true) =>
  `文件「${fileName}」没有保存成功，因为磁盘空间已经不够了。${
    canSaveAs
      ? '请清理一些空间，或用「文件 → 另存为」把它保存到另一个磁盘。'
      : '请清理一些空间，再保存一次。'
  }`

/**
 * Without 另存为 the user cannot move to another folder himself. The text then tells him to keep the
 * program open, since his content exists only there, and to call the office.
 */
const noWritePermission: FileText = (fileName, canSaveAs = true) =>
  `文件「${fileName}」没有保存成功，因为软件没有权限往这个位置写入。${
    canSaveAs
      ? '这个文件夹可能是只读的，或者需要管理员权限。请用「文件 → 另存为」保存到「文档」或桌面这类自己的文件夹里。'
      : '内容还在软件里，请先不要关闭，并联系办公室处理。'
  }`

/**
 * The optional advice sits before the closing full stop, so the sentence ends properly with and
 * without it.
 */
const writeInterrupted: FileText = (fileName, canSaveAs = true) =>
  `文件「${fileName}」没有保存完成。写入过程中被打断了，可能是 U 盘被拔出、网络盘断开，或者文件正被其他程序占用。请稍后再保存一次${
    canSaveAs ? '，或用「文件 → 另存为」换一个位置' : ''
  }。`

const templateFileInvalid: FileText = (fileName) =>
  `「${fileName}」不是一个可用的模板文件，所以没有导入。它可能是工程文件而不是模板文件，或者内容已损坏。请确认选的是从「模板 → 另存为模板文件」导出的文件；如果是别人发来的，请对方重新导出一份。`

export const projectVersionTooNew: FileText = (fileName) =>
  `文件「${fileName}」是用更新版本的本软件保存的，其中有些内容当前版本还不认识。这些内容会原样保留、不会丢失，但在当前版本里看不到也改不了。请升级软件后再打开它，或者继续使用现有的部分。`

const fileOperationFailed: FileText = (fileName) =>
  `对文件「${fileName}」的操作没有完成。文件可能正被其他程序占用，或者所在的磁盘暂时不可用。请关闭可能打开着它的程序后再试一次；仍然不行的话，${sendDiagnostics}`

const cloudContentForbidden: FileText = (fileName) =>
  `「${fileName}」是销售方下发的资料，当前身份不能打开或写入。请切回对应的销售方账号后再操作。`

export const fileRefused = (fileName: string, reason: string) =>
  `「${fileName}」没有打开。${reason}`

/**
 * The Record type demands an entry for each code, so a new FileErrorCode does not compile until
 * its text is decided. Null says that there is deliberately none.
 */
const FILE_ERROR_TEXTS: Record<FileErrorCode, FileText | null> = {
  FILE_NOT_FOUND: fileCannotOpen,
  FILE_CORRUPTED: fileUnrecognizable,
  DISK_FULL: diskWriteFailed,
  NO_PERMISSION: noWritePermission,
  TEMPLATE_FILE_INVALID: templateFileInvalid,
  WRITE_FAILED: writeInterrupted,
  INVALID_ARGUMENT: fileOperationFailed,
  FILE_IO_ERROR: fileOperationFailed,
  CLOUD_CONTENT_FORBIDDEN: cloudContentForbidden,
  // Only the reading of an import file answers this, and the import has its own text for it.
  FILE_TOO_LARGE: null,
}

/**
 * Null tells the caller to use a text of its own. FILE_TOO_LARGE gives null, while DISK_FULL gives
 * the text about the full disk, with advice that depends on canSaveAs.
 */
export function fileErrorMessage(
  code: FileErrorCode,
  fileName: string,
  canSaveAs = true,
): string | null {
  return FILE_ERROR_TEXTS[code]?.(fileName, canSaveAs) ?? null
}

/** For a template file chosen for import: the texts by code already fit it. */
export const templateReadFailed = fileErrorMessage

/**
 * Says first that the edited content is still there, then asks for a save by hand, and only for
 * the case that this fails too does the advice depend on canSaveAs.
 */
export function autosaveFailed(code: FileErrorCode, fileName: string, canSaveAs = true): string {
  const otherwise = canSaveAs ? '请用「文件 → 另存为」换一个位置' : '请联系办公室处理'
  return `「${fileName}」的自动保存没有成功，因为${autosaveFailureCause(code)}。你正在编辑的内容还在，只是最近的改动还没有备份。请现在按 Ctrl+S 手动保存一次；如果保存也失败，${otherwise}。`
}

/**
 * Returns a clause without punctuation, because autosaveFailed sets it between 因为 and a full stop.
 * Other codes than these two share the last, general cause.
 */
function autosaveFailureCause(code: FileErrorCode): string {
  if (code === 'DISK_FULL') return '磁盘空间已经不够了'
  if (code === 'NO_PERMISSION') return '软件没有权限往备份文件所在的文件夹写入'
  return '备份文件所在的位置暂时写不进去'
}
