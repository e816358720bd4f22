import { expect, it } from 'vitest'
import { isTypingTarget } from './typingTarget'

it.each([
  ['<input type="checkbox">', false],
  ['<div class="x-popup"><input type="checkbox"></div>', true],
  ['<input data-awaits-typing>', false],
  ['<textarea></textarea>', true],
  ['<select></select>', false],
  ['<div contenteditable><b></b></div>', true],
  ['<button></button>', false],
])('typing in %s: %s', (html, isTyping) => {
  document.body.innerHTML = html
  expect(
    isTypingTarget(document.body.querySelector('b, div > input') ?? document.body.firstChild),
  ).toBe(isTyping)
  expect([isTypingTarget(null), isTypingTarget(window)]).toEqual([false, false])
})
