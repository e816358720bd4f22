/*
 * Turns error codes of cloud work into sentences that tell the user what happened and what to do
 * next. The lookup goes from the texts of the current context to the common table and ends in a
 * general sentence, so a code without an entry still gets an answer. The other cloud texts borrow
 * the type, the lookup or the general sentence from here.
 */
import { cloudServerName, supportParty } from '@/config/scene'
import { sendDiagnostics } from './sendDiagnostics'

/**
 * What the user was doing when the code came, since one code can call for different advice. The
 * overrides need an entry for each of these, even an empty one as for sync.
 */
type CloudErrorContext = 'login' | 'password' | 'task' | 'publish' | 'sync'

/** Codes come from the cloud service, its client and the pages; many have no text of their own. */
export type TextsByCode = Readonly<Record<string, string>>

/**
 * The common texts, used where the context has none of its own. Several of them speak of tasks,
 * NOT_FOUND for example, so a context in which the code concerns something else needs an override.
 */
export const CLOUD_ERROR_TEXTS: TextsByCode = Object.freeze({
  INVALID_CREDENTIALS: '账号或密码不对。请核对后重新输入；账号形如「公司代号-名字」，全部小写。',
  ACCOUNT_LOCKED:
    '密码连续输错次数太多，这个账号暂时锁住了。请 15 分钟后再试，或让管理员在团队管理里重置密码。',
  ACCOUNT_DISABLED: '这个账号已被停用。请联系你们公司的管理员重新启用。',
  ACCOUNT_SAME_TEAM:
    '同一家销售方在这台电脑上只保留一个账号。请重新点一次「登录」；弹出「确认替换账号」时，看清楚要替换本机的哪个账号再确认。',
  ACCOUNT_LIMIT:
    '这台电脑能同时保留的销售方账号已经满了。请先切换到不再使用的账号，用「退出当前账号」把它退掉，再回来登录这一家。',
  ACCOUNT_NOT_FOUND:
    '这台电脑上找不到这个账号，它可能已经被退出或替换掉了。请重新打开一次「切换身份」列表，或点「立即同步」刷新后再试。',
  LOCAL_IDENTITY_UNAVAILABLE:
    '现在不能切换到「本机文件」：这台电脑上没有登录过打印员账号。请先登录办公室给你的打印员账号，之后就能在这里打自己的单。',
  DEVICE_LIMIT:
    '这个账号已经在 2 台电脑上登录过，不能再登录第 3 台。请让管理员在「团队管理」里解绑一台不用的电脑，再回来登录。',
  DEVICE_MISMATCH: '这台电脑和登录时的不一致，请重新登录。',
  DEVICE_UNBOUND: '这台电脑已被管理员解绑，请重新登录。',
  NETWORK_OFFLINE: `连不上${cloudServerName}。请检查这台电脑能不能上网，再试一次。`,
  MAYBE_PUBLISHED: `没有等到${cloudServerName}的答复，任务可能已经发布了。请联网后点「立即同步」，先看任务列表里有没有它，没有再发布。`,
  ALREADY_PUBLISHED:
    '这个任务刚才其实已经发布成功了，打印点能看到，所以没有再发一份。确实要再发一份一样的，请再点一次「发布」。',
  PUBLISHED_TWICE: `任务已经发布，但${cloudServerName}收到了两遍，打印点会看到两个一样的任务。请再点一次「发布」，撤掉多出来的那个；一直不行，请通知打印点只打其中一个。`,
  CONTENT_TOO_LARGE:
    '这份内容超出了云端的上限，所以没有发布。表格最多 20000 行、100 列，每格最多 1000 个字，整张表格和模板里的图片也不能太大。请精简后再发布。',
  RATE_LIMITED: '操作太频繁了，请等一分钟再试。',
  CLIENT_TOO_OLD: `软件版本太旧，${cloudServerName}已不再支持。请升级到最新版软件后再试。`,
  WEAK_PASSWORD: '新密码不符合要求：8 到 64 位，同时包含字母和数字，不能和账号相同。',
  NOT_LOGGED_IN: '还没有登录专业版，或登录已失效。请重新登录。',
  TOKEN_EXPIRED: '登录已失效，请重新登录。',
  TOKEN_INVALID: '登录已失效，请重新登录。',
  REFRESH_REUSED: '这个账号的登录已失效（可能在别处被重新登录过），请重新登录。',
  PASSWORD_CHANGE_REQUIRED: '需要先改密码才能继续，请重新登录。',
  CACHE_MISSING: '这个任务还没下载到本机，请联网后点「立即同步」。',
  TASK_REVOKED: '办公室已撤回这个任务，不能再打开。',
  NOT_FOUND: '找不到这个任务，可能已不再分配给你。请点「立即同步」刷新列表。',
  FORBIDDEN: '这个账号没有权限做这件事。请联系你们公司的管理员。',
  PACKAGE_INVALID: '任务文件不完整或已损坏。请点「立即同步」重新下载；还不行请联系办公室重新发布。',
  QUOTA_PRINT_POINTS: `团队的打印点数量已经到了上限，所以没有新建。需要更多打印点，请联系${supportParty}。`,
  NAME_TAKEN: '这个名称已经用过了，所以没有保存。请换一个名称再试。',
  VERSION_CONFLICT:
    '这份资料刚被其他同事改过，你手上还是旧数据，所以这次改动没有保存。请重新打开它，看清现在的内容后再改。',
  REVISION_PRINTING: '上一版还在打印，所以没有打开新版。请等这一批打完，或先停止打印，再打开新版。',
  DISK_FULL: '这台电脑的磁盘空间已经不够了，所以这一步没有完成。请清理一些空间，再试一次。',
  BUSY: '正在处理别的工程操作，请稍后再点。',
})

/**
 * Has to stand above the overrides, which already read it while the module loads.
 */
export const CLOUD_GENERIC_ERROR = `${cloudServerName}暂时出了问题，请过几分钟再试。一直不行${sendDiagnostics}`
export { CLOUD_GENERIC_ERROR as cloudGenericError }

/**
 * An override replaces the whole common text. For NETWORK_OFFLINE, login adds that the first login
 * needs a connection, task says that the task is not on this computer yet, and password, which has
 * no entry, keeps the common sentence. Object.freeze reaches only one level deep, so the inner
 * tables are frozen one by one.
 */
const CLOUD_CONTEXT_OVERRIDES: Readonly<Record<CloudErrorContext, TextsByCode>> = Object.freeze({
  login: Object.freeze({
    NETWORK_OFFLINE: `连不上${cloudServerName}。请检查这台电脑能不能上网，再点「登录」。第一次登录必须联网，之后断网也能打已下载的任务。`,
    // Whoever is just logging in learns nothing from being told to log in.
    NOT_LOGGED_IN: CLOUD_GENERIC_ERROR,
  }),
  password: Object.freeze({
    TOKEN_EXPIRED: '设置新密码等得太久，已经超时。请关掉这个框重新登录一次。',
    INVALID_CREDENTIALS: '当前密码不对，请重新输入。',
  }),
  // For opening one. The office, which publishes and follows tasks, has nothing to download.
  task: Object.freeze({
    NETWORK_OFFLINE: '这个任务还没下载到本机，请联网后点「立即同步」。',
  }),
  publish: Object.freeze({
    QTY_EDIT_REQUIRED:
      '有选中的打印点刚刚关闭了「允许改数量」，不能使用「留空，由工厂填写」，所以没有发布。请改用「沿用当前数量列」，或不选这个打印点。',
    SCOPE_FORBIDDEN:
      '选中的打印点里有的不在你的数据范围内，所以没有发布。请不选它，或让能管理这个打印点的同事来发布。',
    NOT_FOUND:
      '选中的打印点、打印员或云端版本已经不在了，可能是别的同事刚改过，所以没有发布。请关掉这个框，重新打开「发布任务」再选一次。',
  }),
  sync: Object.freeze({}),
})

export function cloudErrorText(code: string, context: CloudErrorContext): string {
  // NOT_LOGGED_IN shows the order: with login the override gives the general sentence, with sync
  // the common table asks the user to log in again. A code found in neither table gets the general
  // sentence too.
  return CLOUD_CONTEXT_OVERRIDES[context][code] ?? CLOUD_ERROR_TEXTS[code] ?? CLOUD_GENERIC_ERROR
}
