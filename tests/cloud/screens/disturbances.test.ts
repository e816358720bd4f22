/*
 * Disturbs the requests that buttons in the cloud dialogs send, and checks what the user gets to
 * see. `meetEveryFault` takes a request through a server error, a cut connection and a late answer
 * to a double click. The last of these succeeds, so a test goes on from the state that the request
 * has brought about. The tests add the cases that don't fit this pattern, such as a password that
 * may have changed, a login that fails after a sign-up, and a sync without a button to press
 * twice.
 */
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { now } from '@/core/identifiers'
import { signupTexts } from '@/features/cloud/signup/signupTexts'
import { cloudErrorText, cloudGenericError, sharedOpenErrorText } from '@/utils/errorMessages'
import type { RouteId } from '@contract/index'
import {
  chooseCloudMenu,
  role,
  roleGone,
  roleShows,
  roleText,
  signInOnScreen,
  typeInRole,
} from '@tests/harness/cloudScreens'
import { clickRole } from '@tests/harness/controlBar'
import { DEMO_PASSWORD } from '@tests/harness/demonstration'
import { useCloud, useLiveProgram } from '../liveCloud'
import type { StandInCloud } from '../standIn/standInCloud'

vi.setConfig({ testTimeout: 120_000 })

/**
 * Leaves room for the second click and the Enter key while the answer is still out.
 */
const LATE_MS = 3000
const NEW_PASSWORD = 'Fresh2026pass'

interface Request {
  route: RouteId
  /** What sends it. */
  button: string
  /** Fills in again what a failure has emptied. */
  prepare?: () => Promise<void>
  errorRole: string
  /**
   * Shown after a cut connection. A 500 has the same general text for every request.
   */
  cutText: string
  /**
   * Stands on the button while the request is out, and must be gone after a failure.
   */
  busyText: string
}

/** A 500, a cut connection, and then a double click whose answer comes late. */
async function meetEveryFault(cloud: StandInCloud, page: Page, request: Request): Promise<void> {
  const { route, button, prepare, errorRole, cutText, busyText } = request
  const failures = [
    [{ status: 500, body: 'Internal Server Error' }, cloudGenericError],
    [{ cut: 'before' }, cutText],
  ] as const
  for (const [fault, text] of failures) {
    // Set without a count, so the fault also meets a request that is repeated before `end`.
    const disturbance = cloud.disturb(route, fault)
    await prepare?.()
    await page.locator(button).click()
    await roleShows(page, errorRole, text)
    // A button left in its busy state would keep the user from trying again.
    expect(await page.$eval(button, ({ textContent }) => textContent)).not.toContain(busyText)
    disturbance.end()
  }

  // The service does the work and holds back only the answer, which is when an impatient second
  // click could do it twice.
  const late = cloud.disturb(route, { stall: 'after', delayMs: LATE_MS })
  // The failed attempts may be on record too, so the count starts here.
  const sentBefore = cloud.requestsTo(route).length
  await prepare?.()
  await page.locator(button).click({ count: 2 })
  // Enter is a third try, by way of the form instead of the button.
  await page.keyboard.press('Enter')
  await late.reached
  // The text may stand in an element within the button or in the button itself, hence the two
  // selectors.
  await page.waitForSelector(`${button} ::-p-text(${busyText}), ${button}::-p-text(${busyText})`)
  late.end()
  await page.waitForFunction((text) => !document.body.innerText.includes(text), {}, busyText)
  // Two clicks and an Enter have to make one request.
  expect(cloud.requestsTo(route)).toHaveLength(sentBefore + 1)
}

async function typeNewPassword(page: Page, password: string): Promise<void> {
  await typeInRole(page, 'cloud-password-new', password)
  await typeInRole(page, 'cloud-password-confirm', password)
}

it('a login, the first password and a later one', async () => {
  const cloud = await useCloud()
  const account = cloud.logins.account('brenvik-design')
  // Makes the login lead straight to the dialog for the first password.
  account.mustChangePassword = true
  const { page } = await useLiveProgram(cloud)
  // The first password and a later one use the same form, so only the route differs.
  const passwordRequest = {
    button: role('cloud-password-submit'),
    errorRole: 'cloud-password-error',
    cutText: cloudErrorText('NETWORK_OFFLINE', 'password'),
    busyText: scene.cloud.password.submitting,
  }

  await clickRole(page, 'cloud-login-button')
  await typeInRole(page, 'cloud-login-name', 'brenvik-design')
  await meetEveryFault(cloud, page, {
    route: 'login',
    button: role('cloud-login-submit'),
    // A failed login empties the password field. The forms below go without this step, as they
    // keep what was typed.
    prepare: () => typeInRole(page, 'cloud-login-password', DEMO_PASSWORD),
    errorRole: 'cloud-login-error',
    cutText: cloudErrorText('NETWORK_OFFLINE', 'login'),
    busyText: scene.cloud.login.submitting,
  })

  await typeNewPassword(page, NEW_PASSWORD)
  await meetEveryFault(cloud, page, { ...passwordRequest, route: 'firstPassword' })
  await roleGone(page, 'cloud-password-dialog')
  await roleShows(page, 'cloud-account-button', '设计员')
  // Looks at the cloud's own account, since the dialog could close without the password having
  // arrived.
  expect(account.password).toBe(NEW_PASSWORD)

  await chooseCloudMenu(page, 'cloudChangePassword')
  await typeInRole(page, 'cloud-password-old', NEW_PASSWORD)
  await typeNewPassword(page, `${NEW_PASSWORD}2`)
  await meetEveryFault(cloud, page, { ...passwordRequest, route: 'changePassword' })
  await roleShows(page, 'cloud-password-done', scene.cloud.password.changed)
  expect(account.password).toBe(`${NEW_PASSWORD}2`)

  await clickRole(page, 'cloud-password-close')
  await chooseCloudMenu(page, 'cloudChangePassword')
  await typeInRole(page, 'cloud-password-old', `${NEW_PASSWORD}2`)
  await typeNewPassword(page, `${NEW_PASSWORD}3`)
  // The password is changed but the answer is lost. The first click therefore reports the
  // connection, and the second fails because the old password it sends is no longer valid. Both
  // texts must add that the change may have gone through.
  cloud.disturb('changePassword', { cut: 'after', times: 1 })
  for (const code of ['NETWORK_OFFLINE', 'INVALID_CREDENTIALS']) {
    await clickRole(page, 'cloud-password-submit')
    const text = cloudErrorText(code, 'password') + scene.cloud.password.mayBeChanged
    await roleShows(page, 'cloud-password-error', text)
  }
})

it('a sign-up, and the login that fails after it', async () => {
  const cloud = await useCloud()
  // Ten minutes until the next code keep the countdown on the screen long enough to be checked.
  cloud.handlers.sendSignupSmsCode = () => ({ expiresAt: now(), resendAfterSeconds: 600 })
  cloud.handlers.signup = ({ body }) => {
    // Lends the sign-up an account that exists already. With the chosen password set on it, the
    // login that follows can succeed.
    cloud.logins.account('brenvik-admin').password = body.password
    return { loginName: `${body.teamCode}-${body.adminName}`, teamName: body.companyName }
  }
  const { page } = await useLiveProgram(cloud)
  const signupRequest = {
    errorRole: 'cloud-signup-error',
    cutText: cloudErrorText('NETWORK_OFFLINE', 'login'),
  }
  const fill = async (fields: Record<string, string>) => {
    for (const [name, text] of Object.entries(fields))
      await typeInRole(page, `cloud-signup-${name}`, text)
  }
  // The team is typed with a capital, yet the login name shown later is `brenvik-admin`.
  const form = { company: '云杉', name: '陈', team: 'Brenvik', code: '123456' }
  const passwords = { password: NEW_PASSWORD, confirm: NEW_PASSWORD }

  await clickRole(page, 'cloud-login-button')
  await clickRole(page, 'cloud-login-signup')
  // Country code, space and hyphens must be dropped. The hint shows 138****8000, as it does for
  // the plain number further down.
  await fill({ ...form, phone: '+86 138-0013-8000', ...passwords })
  await meetEveryFault(cloud, page, {
    ...signupRequest,
    route: 'sendSignupSmsCode',
    button: role('cloud-signup-send'),
    busyText: signupTexts.sendingCode,
  })
  await roleShows(page, 'cloud-signup-code-hint', '138****8000')
  await roleShows(page, 'cloud-signup-send', '秒后可重发')

  // Stays in force during the whole sign-up, so the account is made while the login after it
  // fails.
  const noLogin = cloud.disturb('login', { status: 500 })
  await meetEveryFault(cloud, page, {
    ...signupRequest,
    route: 'signup',
    button: role('cloud-signup-submit'),
    busyText: signupTexts.submitting,
  })
  await roleShows(page, 'cloud-signup-error', signupTexts.loginAfterSignupFailed('brenvik-admin'))
  await clickRole(page, 'cloud-signup-login')
  await page.waitForSelector(`${role('cloud-login-password')}:focus`)
  // The user has only the password left to type: the name is filled in and the focus is set.
  expect(await page.$eval('input[autocomplete="username"]', ({ value }) => value)).toBe(
    'brenvik-admin',
  )

  // The second round has no fault and must end signed in, with the new login name shown.
  noLogin.end()
  await clickRole(page, 'cloud-login-signup')
  await fill({ ...form, phone: '13800138000', ...passwords })
  await clickRole(page, 'cloud-signup-send')
  await roleShows(page, 'cloud-signup-code-hint', '138****8000')
  await clickRole(page, 'cloud-signup-submit')
  await roleShows(page, 'cloud-identity-notice', '你的登录账号是 brenvik-admin')
  await roleShows(page, 'cloud-account-button', '管理员')
})

it('the opening of a task and of a shared template that are not on this computer', async () => {
  const cloud = await useCloud()
  // Keeps the syncs from fetching the packages ahead of time. With a package already on this
  // computer, opening it would send no request to disturb.
  const noPackages = [
    cloud.disturb('getTaskPackage', { refuse: 'NOT_FOUND' }),
    cloud.disturb('getDistributionPackage', { refuse: 'NOT_FOUND' }),
  ]
  const { page, api } = await useLiveProgram(cloud)
  await signInOnScreen(page, 'brenvik-print')
  await api.cloud.syncNow()
  await api.cloud.syncNow()
  // Lifted after both syncs and before the first click, so the faults below meet a service that
  // has the packages.
  for (const disturbance of noPackages) disturbance.end()

  await meetEveryFault(cloud, page, {
    route: 'getTaskPackage',
    button: `${role('cloud-task-row')}[data-task-id="${cloud.team.tasks[0]?.id}"]`,
    errorRole: 'cloud-task-error',
    cutText: cloudErrorText('NETWORK_OFFLINE', 'task'),
    busyText: scene.cloud.taskList.opening,
  })
  await roleShows(page, 'cloud-task-entry', '待打印任务')

  await clickRole(page, 'cloud-shared-entry')
  await meetEveryFault(cloud, page, {
    route: 'getDistributionPackage',
    button: `[data-distribution-id="${cloud.team.distributions[0]?.id}"]`,
    errorRole: 'cloud-shared-error',
    cutText: sharedOpenErrorText('NETWORK_OFFLINE'),
    busyText: scene.cloud.distributions.shared.opening,
  })
  await roleShows(page, 'cloud-shared-entry', '新收到的共享模板')
})

it('a sync, and the login that has run out', async () => {
  const cloud = await useCloud()
  const { page, api } = await useLiveProgram(cloud)
  await signInOnScreen(page, 'brenvik-design')
  await api.cloud.syncNow()
  // Waits for the tone first, so the text read is that of the new state and not of the one before.
  const status = async (tone: string) => {
    await page.waitForSelector(`${role('cloud-sync-text')}[data-tone="${tone}"]`)
    return roleText(page, 'cloud-sync-text')
  }

  for (const fault of [{ status: 500 }, { cut: 'before' }] as const) {
    const disturbance = cloud.disturb('syncChanges', fault)
    await clickRole(page, 'cloud-sync-now')
    // A failed sync keeps the time of the last good one in view.
    expect(await status('offline')).toMatch(/^离线 · 最后同步于 /)
    disturbance.end()
    // While offline the text itself works as the button for another try.
    await clickRole(page, 'cloud-sync-text')
    await status('ok')
  }

  const late = cloud.disturb('syncChanges', { stall: 'after', delayMs: LATE_MS })
  await clickRole(page, 'cloud-sync-now')
  expect(await status('busy')).toBe('正在同步…')
  // The button is gone during a sync, so no second one can be started. This takes the place of the
  // double click.
  expect(await page.$(role('cloud-sync-now'))).toBeNull()
  late.end()
  expect(await status('ok')).toMatch(/^已同步 /)

  // The cloud ends the login while the program still believes in it, and the next sync finds out.
  cloud.revokeLogin('brenvik-design')
  await clickRole(page, 'cloud-sync-now')
  expect(await status('error')).toBe('登录已失效，点此重新登录')
  await clickRole(page, 'cloud-sync-text')
  await roleShows(page, 'cloud-login-dialog', scene.cloud.accountLogin.reloginTitle)
  // Typed without a click into a field, so the focus must already be on the password and the name
  // filled in.
  await page.keyboard.type(DEMO_PASSWORD)
  await page.keyboard.press('Enter')
  await roleGone(page, 'cloud-login-dialog')
  // The new login has to bring the sync back to normal without another click.
  await status('ok')
})
