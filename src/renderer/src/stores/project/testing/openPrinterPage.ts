import { onTestFinished, vi } from 'vitest'
import { FIXTURE_LOGINS } from '@main/services/cloud/demo/fixtures/teamFixtures'
import { openProjectPage } from './openProjectPage'

/** A page on the demonstration backend, to which nobody is signed in yet. */
export async function openCloudPage() {
  const password = crypto.randomUUID()
  vi.stubEnv('VELMORA_CLOUD_MOCK', '1')
  vi.stubEnv('VELMORA_CLOUD_MOCK_DELAY_MS', '0')
  vi.stubEnv('VELMORA_CLOUD_MOCK_PASSWORD', password)
  onTestFinished(() => void vi.unstubAllEnvs())
  const opened = await openProjectPage()
  await opened.project.initialize()

  /** Takes over at once, without a question about the open work. */
  async function signInPrinter(): Promise<void> {
    const { loginName } = FIXTURE_LOGINS.printer
    const login = await api.cloud.login({ loginName, password, remember: false })
    if (!login.ok) throw new Error(login.code)
  }

  return { ...opened, signInPrinter }
}

/** With its print operator signed in. */
export async function openPrinterPage() {
  const opened = await openCloudPage()
  await opened.signInPrinter()
  const { sheet } = opened
  const typeQuantity = (text: string) => sheet.setCell(0, sheet.qtyColumnIndex!, text)
  const quantity = () => sheet.rows[0]?.cells[sheet.qtyColumnIndex!]
  return { ...opened, typeQuantity, quantity }
}
