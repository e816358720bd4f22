import { appendFileSync } from 'node:fs'
import { userInfo } from 'node:os'
import { join } from 'node:path'
import type { BareApp } from '@shell/bareApp'
import { BrowserStartError } from '@shell/browserStartError'
import { buildLogContent, formatSeconds, type BootStep } from './crashReport'

/** The last line of defence: it depends on no service, since those may be what failed. */
export interface FatalErrors {
  installHandlers: () => void
  /** Called as soon as there is a shell. */
  useApp: (app: BareApp) => void
  recordBootStep: (name: string) => void
  /**
   * The main window has shown: from now on a rejection that nobody handled is only reported, and
   * whatever ends the program has its user's work saved first.
   */
  markBootCompleted: (saveWork: () => Promise<void>) => void
  handleFatalError: (error: unknown, options: { shouldExit: boolean }) => void
}

export function createFatalErrors(app: BareApp, now = () => new Date()): FatalErrors {
  let steps: BootStep[] = []
  let isBootCompleted = false
  let isHandling = false
  let saveWork: (() => Promise<void>) | null = null

  function handleFatalError(error: unknown, { shouldExit }: { shouldExit: boolean }) {
    if (isHandling) return
    isHandling = true
    const logPath = writeBootLog(error)
    if (shouldExit) {
      const advice = (isBootCompleted ? null : diskAdvice(error)) ?? reportText(logPath, error)
      const end = () => {
        showFatalDialog(app, advice)
        exitProcess(app)
      }
      if (saveWork) return void saveWork().then(end, end)
      end()
    }
    isHandling = false
  }

  function writeBootLog(error: unknown): string | null {
    try {
      const state = { steps, isCompleted: isBootCompleted }
      const content = buildLogContent(error, state, app, now())
      return collectLogPathCandidates(app).find((path) => appends(path, content)) ?? null
    } catch {
      return null
    }
  }

  return {
    installHandlers() {
      process.on('uncaughtException', (error) => handleFatalError(error, { shouldExit: true }))
      process.on('unhandledRejection', (reason) =>
        handleFatalError(reason, { shouldExit: !isBootCompleted }),
      )
    },
    useApp: (whole) => void (app = whole),
    recordBootStep(name) {
      steps.push({ name, time: formatSeconds(now()) })
    },
    markBootCompleted(save) {
      steps = []
      isBootCompleted = true
      saveWork = save
    },
    handleFatalError,
  }
}

function collectLogPathCandidates(app: BareApp): string[] {
  const candidates = [
    // Before the program is ready its data folder may not be the final one.
    () => (app.isReady() ? [join(app.dataFolder, 'boot-error.log')] : []),
    () => [join(app.folders.temporary, 'velmora-boot-error.log')],
    // On Linux users share that folder, and the first one's report is closed to all others.
    () => [join(app.folders.temporary, `velmora-boot-error-${userInfo().uid}.log`)],
  ]
  return candidates.flatMap((candidate) => {
    try {
      return candidate()
    } catch {
      return []
    }
  })
}

function appends(path: string, content: string): boolean {
  try {
    appendFileSync(path, content, 'utf8')
    return true
  } catch {
    return false
  }
}

/** For a start that fails where the user can help himself, else null. */
function diskAdvice(error: unknown): string | null {
  if (!(error instanceof Error)) return null
  const { code, path, syscall }: NodeJS.ErrnoException = error
  if (code === 'ENOSPC' || code === 'EDQUOT') {
    return '磁盘空间已经不够了，软件没能打开。请清理一些空间，再打开软件。'
  }
  // A folder that cannot be made has many codes, by what stands in its way.
  const isRefused = syscall === 'mkdir' || ['EACCES', 'EPERM', 'EROFS'].includes(code ?? '')
  return isRefused && path
    ? `软件的数据要保存在「${path}」，但那里不能写入，软件没能打开。请检查这个位置的写入权限，再打开软件。`
    : null
}

function reportText(logPath: string | null, error: unknown): string {
  return [
    '软件启动时遇到一个问题，没能正常打开。',
    ...(error instanceof BrowserStartError ? [error.message] : []),
    '详细信息已经保存到下面这个文件：',
    logPath ?? '（日志写入失败，未能生成文件）',
    '请把这个文件发给我们，我们能据此定位原因。',
  ].join('\n')
}

function showFatalDialog(app: BareApp, message: string) {
  try {
    app.showErrorBox('软件启动失败', message)
  } catch {
    // The report is written, and the program ends either way.
  }
}

function exitProcess(app: BareApp) {
  try {
    app.exit(1)
  } catch {
    process.exit(1)
  }
}
