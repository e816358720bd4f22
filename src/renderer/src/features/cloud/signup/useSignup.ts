import { computed, onScopeDispose, reactive, ref } from 'vue'
import type { CloudFailure } from '@bridge/cloud/cloudResult'
import { useCloud } from '@/stores/cloud/useCloud'
import { cloudErrorText } from '@/utils/errorMessages'
import {
  isValidPhone,
  maskPhone,
  normalizePhone,
  signupFormProblem,
  toSignupRequest,
  type SignupForm,
} from './signupForm'
import { signupErrorText, signupTexts } from './signupTexts'

/** "registered": the team exists, but the login that follows did not finish. */
type SignupPhase =
  { kind: 'editing' | 'submitting' | 'loggingIn' } | { kind: 'registered'; loginName: string }

const FIRST_ADMIN_NAME = 'admin'

/** The steps of a sign-up: the code to the phone, the registration and the first login. */
export function useSignup() {
  const cloud = useCloud()
  const form = reactive<SignupForm>({
    companyName: '',
    displayName: '',
    phone: '',
    code: '',
    teamCode: '',
    adminName: FIRST_ADMIN_NAME,
    password: '',
    confirm: '',
  })
  const phase = ref<SignupPhase>({ kind: 'editing' })
  const error = ref('')
  const isSending = ref(false)
  /** Empty until a code has been sent. */
  const codeHint = ref('')
  const { secondsLeft, countDownFrom } = useCountdown()

  const isChanged = computed(
    () => phase.value.kind === 'editing' && Object.values(form).join('') !== FIRST_ADMIN_NAME,
  )
  const isBusy = computed(() => ['submitting', 'loggingIn'].includes(phase.value.kind))
  const phone = computed(() => normalizePhone(form.phone))
  const canSend = computed(
    () => isValidPhone(phone.value) && !isSending.value && secondsLeft.value === 0 && !isBusy.value,
  )

  async function sendCode(): Promise<void> {
    if (!canSend.value) return
    const recipient = phone.value
    isSending.value = true
    error.value = ''
    const result = await cloud.sendSignupCode(recipient)
    isSending.value = false
    if (result.ok) {
      codeHint.value = signupTexts.codeSent(maskPhone(recipient))
      countDownFrom(result.value.resendAfterSeconds)
      return
    }
    error.value = failureText(result)
    if (result.code === 'SMS_TOO_FREQUENT') countDownFrom(result.retryAfterSeconds ?? 0)
  }

  async function register(): Promise<void> {
    if (phase.value.kind !== 'editing') return
    error.value = signupFormProblem(form, codeHint.value !== '') ?? ''
    if (error.value) return
    phase.value = { kind: 'submitting' }
    const request = toSignupRequest(form)
    const result = await cloud.submitSignup(request)
    if (result.ok) return logIn(result.value.loginName, request.password)
    phase.value = { kind: 'editing' }
    error.value = failureText(result)
  }

  async function logIn(loginName: string, password: string): Promise<void> {
    phase.value = { kind: 'loggingIn' }
    const outcome = await cloud.login(loginName, password, true)
    form.password = ''
    form.confirm = ''
    if (!outcome.ok) {
      phase.value = { kind: 'registered', loginName }
      error.value = outcome.isAdded
        ? (outcome.message ?? '')
        : signupTexts.loginAfterSignupFailed(loginName)
    } else if (cloud.dialog === null) {
      cloud.showNotice(signupTexts.doneTitle, signupTexts.doneLines(loginName))
    }
  }

  /** Once the team is registered, the error holds the only word of the new login name. */
  function noteEdit(): void {
    if (phase.value.kind !== 'registered') error.value = ''
  }

  function backToLogin(): void {
    const purpose = cloud.loginPurpose === 'relogin' ? 'signIn' : cloud.loginPurpose
    cloud.openLogin(purpose, phase.value.kind === 'registered' ? phase.value.loginName : '')
  }

  return {
    form,
    phase,
    error,
    codeHint,
    isChanged,
    isBusy,
    canSend,
    sendText: computed(() => {
      if (isSending.value) return signupTexts.sendingCode
      return secondsLeft.value > 0 ? signupTexts.resendIn(secondsLeft.value) : signupTexts.sendCode
    }),
    sendCode,
    register,
    noteEdit,
    backToLogin,
  }
}

function failureText(failure: CloudFailure): string {
  return signupErrorText(failure.code, failure) ?? cloudErrorText(failure.code, 'login')
}

function useCountdown() {
  const secondsLeft = ref(0)
  let ticker: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(ticker))

  function countDownFrom(seconds: number): void {
    clearTimeout(ticker)
    secondsLeft.value = Math.max(0, Math.ceil(seconds))
    if (secondsLeft.value > 0) ticker = setTimeout(() => countDownFrom(secondsLeft.value - 1), 1000)
  }

  return { secondsLeft, countDownFrom }
}
