import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { beside, centreOf, mouse } from '@/features/designer/testing/openDesigner'
import { selectNumbersOnClick } from './numberClicks'

selectNumbersOnClick()

const FIELDS = ['type="number"', 'inputmode="decimal"', 'inputmode="numeric"']
// The centre lies between the two digits.
const STYLE = 'width: 4ch; padding: 0 1ch; font: 40px monospace; appearance: textfield'
const behind = () => beside(centreOf('input'), 40)

it.each([
  { what: 'a click', press: () => mouse.click(behind()), left: '7' },
  { what: 'a click on its unit', press: () => mouse.click(centreOf('i')), left: '7' },
  {
    what: 'a second click',
    press: () => mouse.click(centreOf('input')).then(() => mouse.click(behind())),
    left: '127',
  },
  { what: 'a drag', press: () => mouse.drag(behind(), centreOf('input')), left: '17' },
])('what is typed after $what in the number 12 makes it $left', async ({ press, left }) => {
  for (const field of FIELDS) {
    document.body.innerHTML = `<label><input ${field} value="12" style="${STYLE}" /><i>mm</i></label>`
    await press()
    await userEvent.keyboard('7')
    expect(document.querySelector('input')?.value).toBe(left)
  }
})
