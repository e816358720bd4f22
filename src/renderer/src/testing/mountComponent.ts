import { onTestFinished } from 'vitest'
import { createApp, h, nextTick, shallowReactive, type Component } from 'vue'
import '@/styles/index.css'

type Props = Record<string, unknown>

/** Puts a component on a page as the program does, and takes it away after the test. */
export function mountComponent(component: Component, props: Props = {}) {
  const shown = shallowReactive({ ...props })
  const host = document.body.appendChild(document.createElement('div'))
  const app = createApp({ render: () => h(component, shown) })
  app.mount(host)
  onTestFinished(() => {
    app.unmount()
    host.remove()
  })

  async function change(next: Props) {
    Object.assign(shown, next)
    await nextTick()
  }
  return { host, change }
}

/** The element with this data-role, wherever it stands on the page. */
export function byRole(role: string): HTMLElement {
  const element = document.querySelector<HTMLElement>(`[data-role="${role}"]`)
  if (!element) throw new Error(`There is no ${role} on the page.`)
  return element
}
