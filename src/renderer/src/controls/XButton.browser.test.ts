import { expect, it } from 'vitest'
import { mountComponent } from '@/testing/mountComponent'
import XButton from './XButton.vue'

it.each([
  { props: { class: 'shell-btn shell-btn-primary' }, look: 'primary' },
  { props: { class: 'shell-btn' }, look: 'secondary' },
  { props: { class: 'primary danger' }, look: 'danger' },
  { props: { class: 'is-danger', variant: 'secondary' }, look: 'secondary' },
])('looks $look with $props', ({ props, look }) => {
  const { host } = mountComponent(XButton, props)
  expect([...(host.querySelector('button')?.classList ?? [])]).toContain(`x-button--${look}`)
})
