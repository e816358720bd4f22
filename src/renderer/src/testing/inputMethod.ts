/// <reference types="@vitest/browser-playwright" />
import { cdp } from 'vitest/browser'

/** Letters that an input method has taken and the user has not yet turned into characters. */
export async function compose(letters: string): Promise<void> {
  for (let end = 1; end <= letters.length; end++) {
    const text = letters.slice(0, end)
    const caret = { selectionStart: end, selectionEnd: end }
    await cdp().send('Input.imeSetComposition', { text, ...caret })
  }
}

/** With Escape, or with Backspace until no letter is left. */
export async function giveUpComposition(): Promise<void> {
  await cdp().send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 })
}

/** Types a text as its users do: letter by letter, then the choice. */
export async function typeChinese(letters: string, chosen: string): Promise<void> {
  await compose(letters)
  await cdp().send('Input.insertText', { text: chosen })
}
