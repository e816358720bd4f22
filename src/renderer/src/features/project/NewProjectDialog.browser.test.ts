import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { byRole, mountComponent } from '@/testing/mountComponent'
import NewProjectDialog from './NewProjectDialog.vue'

const field = (role: string) => {
  const input = byRole(role).querySelector('input')
  if (!input) throw new Error(`${role} has no field.`)
  return input
}
const shown = () => ({
  preset: byRole('new-project-preset').querySelector('button')?.textContent,
  width: field('new-project-width').value,
  height: field('new-project-height').value,
})

function openDialog(labelPresets: unknown = null) {
  const sizes: object[] = []
  vi.stubGlobal('api', { store: { get: async () => labelPresets } })
  mountComponent(NewProjectDialog, { onCreate: (size: object) => sizes.push(size) })
  return sizes
}

it('offers the built-in size, and the user’s own by name', async () => {
  const sizes = openDialog([{ name: '小标签', width: 40, height: 30 }])
  expect(shown()).toEqual({ preset: '45 × 100 mm', width: '45', height: '100' })
  await userEvent.click(byRole('new-project-preset'))
  await userEvent.click(page.getByText('小标签（40 × 30 mm）'))
  expect(shown()).toEqual({ preset: '小标签（40 × 30 mm）', width: '40', height: '30' })
  await userEvent.click(byRole('new-project-create'))
  expect(sizes).toEqual([{ width: 40, height: 30 }])
})

it('names the listed size that was typed, and creates to a tenth of a millimetre', async () => {
  const sizes = openDialog()
  await userEvent.fill(field('new-project-width'), '45.26')
  await userEvent.fill(field('new-project-height'), '99.94')
  expect(shown().preset).toBe('自定义尺寸')
  await userEvent.keyboard('{Enter}')
  await userEvent.fill(field('new-project-width'), '45.0')
  await userEvent.fill(field('new-project-height'), '100')
  expect(shown().preset).toBe('45 × 100 mm')
  expect(sizes).toEqual([{ width: 45.3, height: 99.9 }])
})

it.each([
  { width: '104', height: '500', problem: '' },
  { width: '104.01', height: '100', problem: '标签宽度不能超过 104 毫米' },
  { width: '45', height: '500.1', problem: '标签高度要在 1 到 500 毫米之间。' },
  { width: '0.5', height: '100', problem: '宽和高都要填大于 0 的数字' },
  { width: '', height: '100', problem: '宽和高都要填大于 0 的数字' },
])('$width × $height: "$problem"', async ({ width, height, problem }) => {
  openDialog()
  await userEvent.fill(field('new-project-width'), width)
  await userEvent.fill(field('new-project-height'), height)
  const said = byRole('new-project-dialog').querySelector('[role="status"]')?.textContent ?? ''
  expect(problem === '' ? said : said.includes(problem)).toBe(problem === '' ? '' : true)
  expect(byRole('new-project-create').matches(':disabled')).toBe(problem !== '')
})
