import { arch, platform, release } from 'node:os'
import type { ShellApp } from '@shell/desktopShell'
import { formatTimestamp } from '../log/logLine'
import { systemVersion } from './systemInfo'

export interface BootStep {
  name: string
  time: string
}

interface BootState {
  steps: readonly BootStep[]
  isCompleted: boolean
}

const UNKNOWN = '未知'

export function buildLogContent(
  error: unknown,
  { steps, isCompleted }: BootState,
  app: Pick<ShellApp, 'version' | 'runtimeVersions'>,
  now: Date,
): string {
  const { name, message, stack } = describeError(error)
  const trace = steps.map((step) => `${step.name}@${step.time}`).join(' → ')
  return [
    '='.repeat(64),
    `崩溃时间：${formatSeconds(now)}`,
    `软件版本：${read(() => app.version)}`,
    `操作系统：${platform()} ${read(systemVersion)} ${read(release)}（${arch()}）`,
    `运行环境：${describeRuntime(app)}`,
    `最后完成的启动步骤：${isCompleted ? '主窗口已显示（启动已完成，本次崩溃发生在运行期）' : describeLast(steps)}`,
    `已完成的启动步骤：${trace || '（无）'}`,
    `错误名称：${name}`,
    `错误消息：${message}`,
    '错误堆栈：',
    stack,
    '',
    '',
  ].join('\n')
}

export function formatSeconds(time: Date): string {
  return formatTimestamp(time).replace(/\.\d+$/, '')
}

function describeError(error: unknown): { name: string; message: string; stack: string } {
  if (error instanceof Error) {
    return { name: error.name, message: error.message, stack: error.stack || '（无堆栈）' }
  }
  return {
    name: typeof error,
    message: String(error),
    stack: '（抛出的不是 Error 对象，没有堆栈）',
  }
}

function describeLast(steps: readonly BootStep[]): string {
  const last = steps.at(-1)
  return last ? `${last.name}（${last.time}）` : '（启动流程尚未打第一个点）'
}

function describeRuntime(app: Pick<ShellApp, 'runtimeVersions'>): string {
  return [
    `Shell ${read(() => app.runtimeVersions.shell)}`,
    `Chromium ${read(() => app.runtimeVersions.engine)}`,
    `Node ${read(() => app.runtimeVersions.script)}`,
  ].join(' / ')
}

/** The report is written whatever else is broken. */
function read(value: () => string): string {
  try {
    return value() || UNKNOWN
  } catch {
    return UNKNOWN
  }
}
