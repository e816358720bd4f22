/*
 * Opens the details of a two-line error message by clicking its button, then checks each way they
 * close and where the focus ends up.
 */
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { mountComponent } from '@/testing/mountComponent'
import StatusMessage from './StatusMessage.vue'

/**
 * Looked up afresh on each call; null means that the details are closed.
 */
const details = () => document.querySelector<HTMLElement>('[role="dialog"]')

function openMessage() {
  const { host } = mountComponent(StatusMessage, { message: '第一行\n第二行', error: true })
  const trigger = host.querySelector('button')
  if (!trigger) throw new Error('There is no message.')
  return trigger
}

it('shows every line above the status bar; Escape gives the focus back', async () => {
  const trigger = openMessage()
  await userEvent.click(trigger)
  expect(details()?.innerText).toContain('第一行\n第二行')
  await userEvent.keyboard('{Escape}')
  expect(details()).toBeNull()
  // Polled, since the focus may return a moment after the dialog has gone.
  await expect.poll(() => document.activeElement).toBe(trigger)
})

it('closes by a second click, and when the focus goes elsewhere', async () => {
  const trigger = openMessage()
  await userEvent.click(trigger)
  await userEvent.click(trigger)
  expect(details()).toBeNull()

  const field = document.body.appendChild(document.createElement('input'))
  await userEvent.click(trigger)
  field.focus()
  await expect.poll(details).toBeNull()
  // Closing must not pull the focus back to the button here, unlike after Escape.
  expect(document.activeElement).toBe(field)
  field.remove()
})
