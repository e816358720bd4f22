import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, ref, type Component } from 'vue'
import { mountComponent } from '@/testing/mountComponent'
import DialogInTurn from './DialogInTurn.vue'
import { holdDialogsWhile, lazyDialog } from './dialogTurns'
import { keepKeyboardInPanes } from './keyboard'
import XDialog from './XDialog.vue'

keepKeyboardInPanes()

const titles = () => [...document.querySelectorAll('h2')].map(({ textContent }) => textContent)

const Page = defineComponent<{ clicked: Component | null; events: string[] }>(
  (props) => () => [
    props.events.map((title) =>
      h(DialogInTurn, { key: title }, { default: () => h(XDialog, { title }) }),
    ),
    props.clicked && h(props.clicked, { title: '任务列表' }),
  ],
  { props: ['clicked', 'events'] },
)

it('what comes with an event waits for the open dialog, also while that is loading', async () => {
  let finishLoading = (_dialog: Component) => {}
  const loading = new Promise<Component>((resolve) => (finishLoading = resolve))
  const login = { clicked: XDialog, events: ['发现新版本', '账号已停用'] }
  const { change } = mountComponent(Page, login)
  expect(titles()).toEqual(['任务列表'])

  await change({ clicked: lazyDialog(() => loading) })
  expect(titles()).toEqual([])
  finishLoading(XDialog)
  await expect.poll(titles).toEqual(['任务列表'])

  await change({ clicked: null })
  await expect.poll(titles).toEqual(['发现新版本'])
  await change({ events: ['账号已停用'] })
  await expect.poll(titles).toEqual(['账号已停用'])
})

it('a dialog has the keyboard from the click on, unless its code cannot be read or its user is elsewhere', async () => {
  const Form = defineComponent<{ clicked: Component | null }>(
    (props) => () => [
      h('input'),
      h('button'),
      props.clicked && h(props.clicked, { title: '登录' }),
    ],
    { props: ['clicked'] },
  )
  const { host, change } = mountComponent(Form)
  const field = host.querySelector('input')!
  field.focus()
  let finishLoading = (_dialog: Component) => {}
  const loading = new Promise<Component>((resolve) => (finishLoading = resolve))
  await change({ clicked: lazyDialog(() => loading) })
  await userEvent.keyboard('secret')
  finishLoading(XDialog)
  await expect.poll(titles).toEqual(['登录'])
  await change({ clicked: null })
  await expect.poll(() => document.activeElement).toBe(field)
  expect(field.value).toBe('')

  await change({ clicked: lazyDialog(() => Promise.reject(new Error('missing'))) })
  await expect.poll(() => document.activeElement).toBe(field)

  await change({ clicked: lazyDialog(() => new Promise(() => {})) })
  await userEvent.click(host.querySelector('button')!)
  await userEvent.keyboard('secret')
  await userEvent.click(field)
  await userEvent.keyboard('7')
  expect(field.value).toBe('7')
})

it('what comes with an event waits until the text being typed is whole', async () => {
  const isTyping = ref(true)
  const Typist = defineComponent(() => {
    holdDialogsWhile(() => isTyping.value)
    return () => h(Page, { clicked: null, events: ['发现新版本'] })
  })
  const { change } = mountComponent(Typist)
  await change({})
  expect(titles()).toEqual([])
  isTyping.value = false
  await expect.poll(titles).toEqual(['发现新版本'])
  // An open dialog stays.
  isTyping.value = true
  await change({})
  expect(titles()).toEqual(['发现新版本'])
})
