import { onScopeDispose, ref, type Ref } from 'vue'
import { localDateString } from '@/core/serial/jobSerial'

/** A job that starts at midnight prints the new date, and the screen must have shown that. */
const CHECK_EVERY_MS = 1000

/** The local day, also on a screen that stays open past midnight or sleeps over it. */
export function useToday(): Readonly<Ref<string>> {
  const today = ref(localDateString(new Date()))
  const timer = setInterval(() => (today.value = localDateString(new Date())), CHECK_EVERY_MS)
  onScopeDispose(() => clearInterval(timer))
  return today
}
