import { ref, shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import type { ProjectParseResult } from '@/core/document/parseProject'

/** The warnings of the open project, and among them notices that go by themselves. */
export function createNotices() {
  const warnings = shallowRef<readonly string[]>([])
  const versionTooNew = ref(false)
  const timers = new Map<string, ReturnType<typeof setTimeout>>()

  const without = (text: string) => warnings.value.filter((warning) => warning !== text)

  /** Takes the place of the last project's notices. */
  function replace(read: Pick<ProjectParseResult, 'warnings' | 'versionTooNew'>): void {
    warnings.value = read.warnings
    versionTooNew.value = read.versionTooNew
  }

  function showTransientNotice(text: string): void {
    clearTimeout(timers.get(text))
    warnings.value = [...without(text), text]
    timers.set(
      text,
      setTimeout(() => {
        timers.delete(text)
        warnings.value = without(text)
      }, appConfig.noticeDurationMs),
    )
  }

  function stop(): void {
    for (const timer of timers.values()) clearTimeout(timer)
    timers.clear()
  }

  return { warnings, versionTooNew, replace, showTransientNotice, stop }
}
