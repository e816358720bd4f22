import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { keepUndoInField } from './fieldUndo'

it('undoes nothing in a field that the user has left', async () => {
  keepUndoInField()
  document.body.innerHTML = '<input aria-label="甲" /><input aria-label="乙" />'
  const [first, second] = [page.getByLabelText('甲'), page.getByLabelText('乙')]
  await first.click()
  await userEvent.keyboard('12')
  await second.click()
  await userEvent.keyboard('{Control>}z{/Control}3')
  await expect.element(first).toHaveValue('12')
  await expect.element(second).toHaveValue('3')

  await first.click()
  await userEvent.keyboard('4{Control>}z{/Control}')
  await expect.element(first).toHaveValue('12')
})
