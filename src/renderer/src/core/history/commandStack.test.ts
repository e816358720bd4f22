/*
 * Drives the undo history with small commands that add letters to a text, so that the text shows
 * which steps ran and the labels show which are kept. The cases cover the order of steps, the
 * limit on depth, merging, failures, and steps that take time.
 */
import { describe, expect, it } from 'vitest'
import { CommandStack, type HistoryCommand } from './commandStack'

/** Adds its letter to a text and takes it away again. */
function lettersOn(page: { text: string }) {
  return (letter: string, merges = false): HistoryCommand => ({
    label: letter,
    do: () => void (page.text += letter),
    // Removes the last letter, whichever it is, so the text comes out right only if steps are
    // undone in reverse order.
    undo: () => void (page.text = page.text.slice(0, -1)),
    // The answer is fixed for each command, whatever comes next.
    mergeWith: () => merges,
  })
}

const labels = (stack: CommandStack) => stack.commands().map((command) => command.label)

describe('CommandStack', () => {
  it('undoes, redoes and forgets what was undone when something new comes', () => {
    const page = { text: '' }
    const letter = lettersOn(page)
    const stack = new CommandStack()
    for (const name of ['a', 'b', 'c']) stack.push(letter(name))
    stack.undo()
    // The list still holds the undone "c", while the length counts just the steps that are done.
    expect([page.text, labels(stack), stack.length]).toEqual(['ab', ['a', 'b', 'c'], 2])
    stack.redo()
    stack.undo()
    stack.push(letter('d'))
    expect([page.text, labels(stack), stack.canRedo]).toEqual(['abd', ['a', 'b', 'd'], false])
  })

  it('drops the oldest step beyond its depth and counts a merged one not at all', () => {
    const letter = lettersOn({ text: '' })
    const stack = new CommandStack(2)
    for (const name of ['a', 'b', 'c']) stack.push(letter(name))
    expect(labels(stack)).toEqual(['b', 'c'])
    const merging = new CommandStack()
    // The earlier command is the one asked: "a" agrees to merge, so "b" gets no entry of its own.
    merging.push(letter('a', true))
    merging.push(letter('b'))
    expect(labels(merging)).toEqual(['a'])
  })

  it('keeps both lists when a step fails, and is idle again', async () => {
    const letter = lettersOn({ text: '' })
    const stack = new CommandStack()
    stack.push(letter('a'))
    stack.push({ ...letter('b'), undo: () => Promise.reject(new Error('disk')) })
    stack.push(letter('c'))
    // Leaves "c" to be redone, so the failing push below can show that it does not discard it.
    stack.undo()
    const failing = {
      ...letter('x'),
      do: () => {
        throw new Error('no')
      },
    }
    // A command that throws at once makes push throw at once, whereas the rejected undo below
    // comes back as a rejected promise. That undo is accepted at all only because the failed push
    // left the stack idle.
    expect(() => stack.push(failing)).toThrow('no')
    await expect(stack.undo()).rejects.toThrow('disk')
    expect([labels(stack), stack.length, stack.canRedo]).toEqual([['a', 'b', 'c'], 2, true])
  })

  it('refuses every other step while one is under way', async () => {
    const page = { text: '' }
    const letter = lettersOn(page)
    const stack = new CommandStack()
    let release = () => {}
    // This undo stays pending until release is called and never touches the text, which is why the
    // text is still "a" at the end. The stack must call it at once: otherwise release would still
    // be the empty function and the wait below would not end.
    stack.push({ ...letter('a'), undo: () => new Promise((resolve) => (release = resolve)) })
    const undone = stack.undo()
    // Refused steps return false, and the length stays 1 until the pending undo has finished.
    expect([
      stack.push(letter('b')),
      stack.undo(),
      stack.redo(),
      stack.canUndo,
      stack.length,
    ]).toEqual([false, false, false, false, 1])
    // Clearing has no such answer and throws instead.
    expect(() => stack.clear()).toThrow('命令执行中不能清空历史')
    release()
    expect(await undone).toBe(true)
    expect([page.text, stack.length, stack.canRedo]).toEqual(['a', 0, true])
  })

  // The cast lets a string past the type check, to show that the depth is also checked at run
  // time.
  it.each([0, 1.5, '3' as unknown as number])('refuses the depth %s', (depth) => {
    expect(() => new CommandStack(depth)).toThrow(new RangeError('栈深度必须是正整数'))
  })
})
