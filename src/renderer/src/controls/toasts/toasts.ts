import { shallowRef, type ShallowRef } from 'vue'

export type ToastTone = 'success' | 'info' | 'error'

interface ToastItem {
  readonly id: number
  readonly tone: ToastTone
  readonly text: string
}

const TOAST_MAX = 3

/** Bad news takes longer to read. */
const TOAST_DURATION_MS: Record<ToastTone, number> = {
  success: 2400,
  info: 3200,
  error: 4800,
}

const shown = shallowRef<readonly ToastItem[]>([])
let lastId = 0

/** Short confirmations at the top of the window, from anywhere in the pages. */
export const toast = {
  success: (text: string) => showToast(text, 'success'),
  info: (text: string) => showToast(text, 'info'),
  error: (text: string) => showToast(text, 'error'),
}

export function useToasts(): Readonly<ShallowRef<readonly ToastItem[]>> {
  return shown
}

/** Said again, a toast replaces its earlier self; the oldest make room for a new one. */
function showToast(text: string, tone: ToastTone): void {
  const id = ++lastId
  const others = shown.value.filter((item) => item.text !== text || item.tone !== tone)
  shown.value = [...others.slice(1 - TOAST_MAX), { id, tone, text }]
  const end = () => (shown.value = shown.value.filter((item) => item.id !== id))
  setTimeout(end, TOAST_DURATION_MS[tone])
}
