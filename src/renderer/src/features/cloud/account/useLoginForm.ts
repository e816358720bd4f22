import { computed, ref, shallowRef, watch } from 'vue'
import type { AddAccountCheck } from '@bridge/cloud/accountRecords'
import { scene } from '@/config/scene'
import { useCloud } from '@/stores/cloud/useCloud'
import { cloudErrorText } from '@/utils/errorMessages'

/** No account has a longer one. */
const MAX_LOGIN_NAME_LENGTH = 40

type Check<Kind> = Extract<AddAccountCheck, { kind: Kind }>

/** What was typed into the login dialog, and the steps from there to a login. */
export function useLoginForm(onRefused: () => void) {
  const cloud = useCloud()
  const isAdding = cloud.loginPurpose === 'add'
  const rememberedName = cloud.state?.rememberedLoginName ?? ''
  const ownName = isAdding ? '' : cloud.session?.user.loginName || rememberedName

  const loginName = ref(cloud.loginPrefill || ownName)
  const password = ref('')
  const remember = ref(rememberedName !== '')
  const isBusy = ref(false)
  const error = ref('')
  /** The account of the same team that this login would replace; the user is asked first. */
  const replacement = shallowRef<Check<'replace'> | null>(null)
  let checkedAccount: Check<'new' | 'relogin'> | null = null

  const plainName = computed(() => loginName.value.trim().toLowerCase())
  const canSubmit = computed(() => !isBusy.value && plainName.value !== '' && password.value !== '')
  watch(loginName, () => (checkedAccount = null), { flush: 'sync' })

  async function submit(): Promise<void> {
    if (!canSubmit.value) return
    if (plainName.value.length > MAX_LOGIN_NAME_LENGTH) {
      error.value = cloudErrorText('INVALID_CREDENTIALS', 'login')
      return onRefused()
    }
    if (!checkedAccount && !(await mayLogIn())) return
    await logIn(checkedAccount?.kind === 'relogin' ? checkedAccount.accountKey : undefined)
  }

  async function mayLogIn(): Promise<boolean> {
    const texts = scene.cloud.accountLogin
    const checkedName = plainName.value
    const result = await whileBusy(() => cloud.checkAddAccount(checkedName))
    // The field stays editable, and the answer may name an account for the login to replace.
    if (plainName.value !== checkedName) return false
    if (!result.ok) error.value = texts.checkFailed
    else if (result.value.kind === 'limit') error.value = texts.limit(result.value.limit)
    else if (result.value.kind === 'replace') replacement.value = result.value
    else checkedAccount = result.value
    return checkedAccount !== null
  }

  async function confirmReplacement(): Promise<void> {
    if (!replacement.value) return
    const { accountKey } = replacement.value
    replacement.value = null
    await logIn(accountKey)
  }

  async function logIn(replaceAccountKey: string | undefined): Promise<void> {
    if (!canSubmit.value) return
    const options = replaceAccountKey === undefined ? {} : { replaceAccountKey }
    const outcome = await whileBusy(() =>
      cloud.login(plainName.value, password.value, remember.value, options),
    )
    password.value = ''
    if (outcome.ok) return
    error.value = outcome.message ?? ''
    onRefused()
  }

  /** The controller's operations never throw. */
  async function whileBusy<Answer>(request: () => Promise<Answer>): Promise<Answer> {
    isBusy.value = true
    error.value = ''
    const answer = await request()
    isBusy.value = false
    return answer
  }

  return {
    loginName,
    password,
    remember,
    isBusy,
    error,
    replacement,
    canSubmit,
    submit,
    confirmReplacement,
  }
}
