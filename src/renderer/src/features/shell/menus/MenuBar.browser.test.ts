/*
 * Plays keys and pointer against the real menu bar and reads back which entry is marked and which
 * actions were sent. The wrapper passes keydown events to the bar's exposed handler, as the bar
 * depends on its host for keys. An input and a focusable alertdialog stand beside it as places for
 * the focus to go.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { mountComponent } from '@/testing/mountComponent'
import MenuBar from './MenuBar.vue'

const FILES = ['C:\\订单\\甲.bvkp', '乙.bvkp']

function openBar(greyed: string[] = []) {
  setActivePinia(createPinia())
  const bar = ref<InstanceType<typeof MenuBar>>()
  const heard: string[] = []
  mountComponent(() =>
    h('div', { onKeydown: (event: KeyboardEvent) => bar.value?.handleKeydown(event) }, [
      h(MenuBar, {
        ref: bar,
        recentFiles: FILES,
        disabled: (action: string) => greyed.includes(action),
        checked: () => false,
        // An action without a payload would leave a space at the end of the joined text, hence the
        // trim.
        onAction: (...sent: unknown[]) => heard.push(sent.join(' ').trim()),
      }),
      h('input', { style: { position: 'fixed', bottom: 0 } }),
      h('div', { role: 'alertdialog', tabindex: -1 }),
    ]),
  )
  return heard
}

const find = (selector: string) => document.querySelector<HTMLElement>(selector) ?? document.body
const top = (menu: string) => find(`[data-menu="${menu}"]`)
/**
 * Reads the first marked entry in the document; without one the menus count as closed.
 */
const marked = () => document.querySelector('.is-current span')?.textContent ?? 'closed'

// The first key opens the menu and marks the first enabled row, so with 新建 greyed it is 打开. Arrow
// keys skip greyed rows and wrap: up from 打开 passes 新建 and lands on 退出. The submenu does not skip:
// its greyed 清除列表 can be marked, but Enter there does nothing and leaves the menu open.
it.each([
  { keys: 'Enter', marked: '打开' },
  { keys: 'ArrowDown ArrowDown', marked: '另存为' },
  { keys: 'Space ArrowUp', marked: '退出' },
  { keys: 'Enter ArrowLeft', marked: '使用引导' },
  { keys: 'Enter ArrowLeft ArrowRight ArrowRight', marked: '撤销' },
  { keys: 'Enter ArrowUp ArrowUp ArrowRight ArrowRight', marked: '甲.bvkp' },
  { keys: 'Enter ArrowUp ArrowUp Enter ArrowUp', marked: '清除列表' },
  { keys: 'Enter ArrowUp ArrowUp Enter ArrowDown ArrowLeft', marked: '最近打开' },
  { keys: 'Enter ArrowUp ArrowUp Enter ArrowUp Enter', marked: '清除列表' },
  { keys: 'Enter Escape', marked: 'closed' },
  { keys: 'Enter Space', marked: 'closed', heard: ['openProject'] },
  {
    keys: 'Enter ArrowUp ArrowUp Enter Enter',
    marked: 'closed',
    heard: [`openRecent ${FILES[0]}`],
  },
])('from the file menu’s button, $keys: $marked', async (wanted) => {
  const heard = openBar(['newProject', 'saveProject', 'clearRecentFiles'])
  top('file').focus()
  // Turns a list such as "Enter ArrowUp" into "{Enter}{ArrowUp}"; the space bar is typed as a
  // plain space.
  await userEvent.keyboard(wanted.keys.replace(/(\w+) ?/g, '{$1}').replaceAll('{Space}', ' '))
  expect([marked(), heard]).toEqual([wanted.marked, wanted.heard ?? []])
})

it('follows the pointer only while a menu is open, and never takes the focus', async () => {
  const heard = openBar(['undo'])
  find('input').focus()
  await userEvent.hover(top('edit'))
  expect(marked()).toBe('closed')
  await userEvent.click(top('file'))
  await userEvent.hover(top('edit'))
  expect(marked()).toBe('重做')

  // Forced, because the entry is greyed: the pointer marks it, but the click must neither run it
  // nor close the menu.
  await userEvent.click(find('[data-action="undo"]'), { force: true })
  expect([marked(), heard]).toEqual(['撤销', []])
  await userEvent.click(find('[data-action="find"]'))
  expect([marked(), heard]).toEqual(['closed', ['find']])
  expect(document.activeElement).toBe(find('input'))
})

it.each([
  { name: 'its own button', act: () => userEvent.click(top('file')) },
  { name: 'a press elsewhere', act: () => userEvent.click(find('input')) },
  { name: 'a dialog that opens', act: () => find('[role="alertdialog"]').focus() },
])('closes for $name', async ({ act }) => {
  openBar()
  await userEvent.click(top('file'))
  expect(marked()).toBe('新建')
  await act()
  // Polled, because closing may follow the event with a delay.
  await expect.poll(marked).toBe('closed')
})
