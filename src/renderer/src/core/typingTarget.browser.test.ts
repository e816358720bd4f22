import { expect, it } from 'vitest'
import { isTypingTarget } from './typingTarget'

it.each([
  ['<input type="checkbox">', false],
  ['<div class="x-popup"><input type="checkbox"></div>', true],
  ['<input data-awaits-typing>', false],
  ['<textarea></textarea>', true],
  ['<button></button>', false],
  ['<button role="combobox" aria-expanded="true"></button>', true],
  ['<button role="combobox" aria-expanded="false"></button>', false],
  ['<div contenteditable><b></b></div>', true],
])('typing in %s: %s', (html, isTyping) => {
  document.body.innerHTML = html
  expect(
    isTypingTarget(document.body.querySelector('b, div > input') ?? document.body.firstChild),
  ).toBe(isTyping)
  expect([isTypingTarget(null), isTypingTarget(window)]).toEqual([false, false])
})
