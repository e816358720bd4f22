import type { Page } from 'puppeteer-core'
import { scene } from '@/config/scene'
import { menuDefinition, type Menu } from '@/features/shell/menus/menuDefinition'
import type { MenuAction } from '@/stores/commands/commandIds'

const BAR = '[data-role="menu-bar"]'

export async function openMenu(page: Page, menu: Menu['labelKey']): Promise<void> {
  await closeMenu(page)
  await page.locator(`${BAR} [data-menu="${menu}"]`).click()
  await page.waitForSelector(`${BAR} [role="menu"][aria-label="${scene.shellMenu.labels[menu]}"]`)
}

export async function closeMenu(page: Page): Promise<void> {
  if (await page.$(`${BAR} [role="menu"]`)) await page.keyboard.press('Escape')
}

/** Opens the entry's menu and clicks it, as soon as it is not grey. */
export async function clickMenuEntry(page: Page, action: MenuAction): Promise<void> {
  const menu = menuDefinition.find(({ items }) =>
    items.some((item) => item.kind === 'command' && item.action === action),
  )
  await openMenu(page, menu?.labelKey ?? 'file')
  if (!menu) await page.hover(`${BAR} [data-action="recentFiles"]`)
  await page.locator(`${BAR} [data-action="${action}"][aria-disabled="false"]`).click()
}

/** A menu as it reads: "-" for a line, grey entries in brackets, a tick before checked ones. */
export async function readMenu(page: Page, menu: Menu['labelKey']): Promise<string> {
  await openMenu(page, menu)
  const entries = await page.$$eval(`${BAR} :is(hr, [role^="menuitem"])`, (shown) =>
    shown.map((entry) => {
      const label = entry.querySelector('span')?.textContent ?? '-'
      const tick = entry.ariaChecked === 'true' ? '✓' : ''
      return entry.ariaDisabled === 'true' ? `(${label})` : `${tick}${label}`
    }),
  )
  await closeMenu(page)
  return entries.join(' ')
}

export function clickToolbarButton(page: Page, text: string): Promise<void> {
  return page.locator(`[data-role="main-toolbar"] button::-p-text(${text})`).click()
}

/** The toolbar's buttons as they read, grey ones in brackets. */
export async function readToolbar(page: Page): Promise<string> {
  const buttons = await page.$$eval('[data-role="main-toolbar"] button', (shown) =>
    shown.map(({ disabled, innerText }) => (disabled ? `(${innerText})` : innerText)),
  )
  return buttons.join(' ')
}
