/*
 * Drives the program's windows on a scripted desktop: a test emits what a user or page would
 * cause, then compares boxes, messages and log lines. `openProgram` builds a fresh program for
 * each test, with a main window whose page has no project yet; `enableProjectCloseGuard` makes
 * that page ready to be asked and told. Answers to boxes are promises, so tests let them run, with
 * `settle` or fake timers, before they look at the outcome.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { seededRandom } from '@/testing/seededRandom'
import { createOpenRequests } from '../startup/openRequests'
import { createScriptedDesktop } from '../testing/scriptedDesktop'
import type { ScriptedWindow } from '../testing/scriptedWindow'
import { createAppWindows } from './appWindows'
import type { AppWindows } from './windowContract'

function openProgram() {
  const desktop = createScriptedDesktop('')
  // `windows` is declared further down. The arrow function reads it only when a request is
  // handled, and by then it exists.
  const openRequests = createOpenRequests(() => windows.getReadyMainWindow())
  const logged: string[] = []
  // The log levels and `forgetFile` write to this one list, so its last entry tells which of them
  // came last.
  const note = (message: string) => logged.push(message)
  const windows: AppWindows = createAppWindows({
    shell: desktop.shell,
    settings: { get() {}, set() {} },
    log: {
      info: note,
      warn: note,
      error: note,
      write() {},
      withhold() {},
      isValidLevel: (value) => value === 'info',
      readRecent: () => [],
      getDirectory: () => '',
    },
    page: { file: '/app/pages/index.html', developmentServer: null },
    bridgeScript: '',
    onProjectReady: openRequests.flushAssociatedOpenRequests,
    onMainPageGone() {},
    async forgetFile() {
      note('忘记文件')
    },
  })
  windows.createMainWindow()
  return { desktop, windows, openRequests, logged, main: desktop.windows[0]! }
}

let program: ReturnType<typeof openProgram>
beforeEach(() => (program = openProgram()))

const told = (window: ScriptedWindow) => window.sent.map(({ channel }) => channel)
/** Answers of scripted boxes arrive as promises. */
const settle = () => new Promise(setImmediate)

describe('closing the main window', () => {
  it('asks no page that has no project yet', () => {
    // The page state is still 'loading', so the attempt is not refused and the window is destroyed
    // at once.
    program.main.close()
    expect(program.main.isDestroyed()).toBe(true)
    expect(program.windows.getMainWindow()).toBeNull()
  })

  it('waits until the page agrees', () => {
    const { main, windows } = program
    windows.enableProjectCloseGuard()
    main.close()
    // A refused attempt is not remembered, so the second one asks the page again and two messages
    // are expected.
    main.close()
    expect(main.isDestroyed()).toBe(false)
    expect(told(main)).toEqual(['window:closeRequested', 'window:closeRequested'])
    // The approval changes the page state before it closes the window again, so this attempt
    // passes.
    windows.completeProjectClose()
    expect(main.isDestroyed()).toBe(true)
  })
})

describe('when the page of the main window crashes', () => {
  // `button` is the position of the answer in the crash box: 0 loads the page again, 1 ends the
  // program.
  const crash = async (button: number) => {
    const { desktop, main, windows } = program
    windows.enableProjectCloseGuard()
    desktop.press(button)
    main.emit('pageGone', { reason: 'crashed', exitCode: 5 })
    await settle()
  }

  it('the user can load it again', async () => {
    await crash(0)
    expect(program.desktop.boxes.map((box) => box.title)).toEqual(['界面出错了'])
    expect(program.main.commands).toEqual(['reload'])
  })

  it('the user can end the program without the page being asked, and starts without its file', async () => {
    await crash(1)
    expect([program.main.isDestroyed(), program.logged.at(-1)]).toEqual([true, '忘记文件'])
    // No close request was sent, although the guard was on before the crash: a dead page could
    // never agree.
    expect(told(program.main)).toEqual([])
  })

  it('the program ends when nobody can be asked, as after the end of the display', async () => {
    const dialogs = program.desktop.shell.dialogs
    vi.spyOn(dialogs, 'showMessage').mockRejectedValue(new Error('no display'))
    // The 0 would mean a reload, but the box fails before any answer counts, so the window closes
    // instead.
    await crash(0)
    expect(program.main.isDestroyed()).toBe(true)
    expect(program.logged).toContain('崩溃提示框打开失败')
  })

  it.each([
    { name: 'that the user asked for', reload: () => crash(0) },
    {
      name: 'that the page began without any crash',
      reload() {
        program.windows.enableProjectCloseGuard()
        program.main.emit('unloaded')
      },
    },
  ])('a file opened during a reload $name waits for the new page', async ({ reload }) => {
    await reload()
    const { main, openRequests, windows } = program
    const request = { path: '/a.bvkp', startEmpty: false } as const
    // The page has lost its project, so the request stays queued. Enabling the guard makes the
    // page ready and then flushes the queue.
    openRequests.queueAssociatedOpenRequest(request)
    expect(main.sent).toEqual([])
    windows.enableProjectCloseGuard()
    expect(main.sent).toEqual([{ channel: 'window:openFileRequested', payload: request }])
  })

  it('the question what to do takes the place of the one about a hang', async () => {
    const { desktop, main, logged } = program
    main.emit('unresponsive')
    main.emit('pageGone', { reason: 'killed', exitCode: 9 })
    await settle()
    expect(desktop.boxes.map((box) => box.title)).toEqual(['界面没有响应', '界面出错了'])
    // The exact list also rules out '忘记文件': the replaced question about the hang has not closed
    // the window.
    expect(logged).toEqual(['界面没有响应', '界面进程异常退出'])
  })
})

it('the question about a hang goes with it', async () => {
  const { desktop, main } = program
  const isWithdrawn = vi.fn()
  vi.spyOn(desktop.shell.dialogs, 'showMessage').mockImplementation(
    (box, _, withdrawn) =>
      new Promise((resolve) => {
        // A withdrawn box answers with its cancel button, so whoever waits for it goes on as after
        // a plain "no".
        withdrawn?.addEventListener('abort', () => resolve(box.cancelButton))
        withdrawn?.addEventListener('abort', isWithdrawn)
      }),
  )
  main.emit('unresponsive')
  main.emit('responsive')
  await settle()
  expect([isWithdrawn.mock.calls.length, told(main)]).toEqual([1, []])
})

it('closes a page that hangs when its user wants to, and the next start leaves out its file', async () => {
  const { desktop, main, logged } = program
  // The button is found by its label, so the test does not depend on the order of the buttons.
  vi.spyOn(desktop.shell.dialogs, 'showMessage').mockImplementation(async ({ buttons }) =>
    buttons.indexOf('关闭软件'),
  )
  main.emit('unresponsive')
  await settle()
  expect([main.isDestroyed(), logged.at(-1)]).toEqual([true, '忘记文件'])
})

it('asks again about a page that stays hung: at a close, and after a while', async () => {
  // `setImmediate` stays real because `settle` waits for it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { desktop, main, windows } = program
  windows.enableProjectCloseGuard()
  const steps = [
    () => main.emit('unresponsive'),
    () => main.close(),
    () => vi.runOnlyPendingTimers(),
    () => main.emit('responsive'),
    () => main.close(),
    () => vi.runOnlyPendingTimers(),
  ]
  // The hang shows box 1, the close box 2 and the timer box 3. After 'responsive' neither a close
  // nor a timer adds another, so the count stays at 3.
  const boxCounts: number[] = []
  for (const step of steps) {
    step()
    await settle()
    boxCounts.push(desktop.boxes.length)
  }
  expect(boxCounts).toEqual([1, 2, 3, 3, 3, 3])
})

// For each seed, thirty rounds stir up the state with random events. Then a hang of 60 simulated
// seconds must be asked about, and no box may stay open once the page responds again.
it.each([1, 2, 3])('asks about a page as long as it hangs, whatever happens (%i)', async (seed) => {
  // This fakes `setImmediate` as well, so `settle` would never end here; the test advances the
  // timers instead.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { desktop, main, windows } = program
  const { below, pick } = seededRandom(seed)
  // Holds the functions that close the boxes still open. `answer` calls them all, and an abort
  // closes its own box the same way.
  const open = new Set<() => void>()
  const answer = () => open.forEach((close) => close())
  let asked: string[] = []
  vi.spyOn(desktop.shell.dialogs, 'showMessage').mockImplementation(async ({ title }, _, over) => {
    asked.push(title)
    await new Promise<void>((close) => {
      open.add(close)
      over?.addEventListener('abort', () => close())
    }).finally(() => open.clear())
    // A busy computer takes its time.
    await new Promise((resolve) => setTimeout(resolve, below(3000)))
    return 0
  })

  for (let hang = 0; hang < 30; hang++) {
    windows.enableProjectCloseGuard()
    for (let count = below(4); count > 0; count--) {
      pick([
        answer,
        () => main.emit('closing', { refuse() {} }),
        () => main.emit('pageGone', { reason: 'crashed', exitCode: 5 }),
        () => main.emit('unresponsive'),
      ])()
      await vi.advanceTimersByTimeAsync(below(4000))
    }
    // Starts a new list, so a box from the random events before cannot satisfy the check below.
    asked = []
    main.emit('unresponsive')
    for (let second = 0; second < 60; second++) {
      await vi.advanceTimersByTimeAsync(1000)
      answer()
    }
    main.emit('responsive')
    // Advancing by zero lets promises that the recovery has settled run before the checks.
    await vi.advanceTimersByTimeAsync(0)
    expect(asked).toContain('界面没有响应')
    expect(open.size).toBe(0)
  }
})

describe('the preview window', () => {
  const snapshot = { sheet: 1 } as never

  it.each([
    { page: 'has told all', failure: null, act: answer(true) },
    { page: 'asks its user', failure: 'mainWindowAsking', act: answer(true, 'mainWindowAsking') },
    { page: 'could not tell', failure: 'mainWindowSilent', act: answer(false) },
    {
      page: 'has died',
      failure: 'mainWindowSilent',
      act: () => void program.main.emit('closed'),
    },
  ])('is up to date only when the main page has told all: it $page', async ({ failure, act }) => {
    const { main, windows } = program
    // Without a project there is no page to ask, so this resolves without anyone answering.
    expect(await windows.updatePreview()).toBe('mainWindowSilent')
    windows.enableProjectCloseGuard()
    const updated = windows.updatePreview()
    // The last message carries the id to answer under. It is there already, because the page is
    // told before `updatePreview` first waits.
    act(Number(main.sent.at(-1)?.payload))
    expect(await updated).toBe(failure)
  })
  // Being a hoisted declaration, it can be called in the table above. `program` is read later,
  // when the returned function runs, so it is the one of the current test.
  function answer(isDone: boolean, given?: string) {
    return (id: number) => void program.windows.noteMainPageAnswer(id, { isDone, answer: given })
  }

  it('opens once and comes to the front after that', () => {
    const { desktop, windows } = program
    const preview = windows.openPreviewWindow()
    // Minimized first, so that the second opening has to restore the window as well as focus it.
    preview.minimize()
    expect(windows.openPreviewWindow()).toBe(preview)
    expect(desktop.windows).toHaveLength(2)
    expect(preview.isMinimized()).toBe(false)
    expect(desktop.windows[1]).toMatchObject({
      title: '打印预览 — 0 张吊牌 / 0 页',
      commands: ['focus'],
      options: { page: { file: '/app/pages/index.html', fragment: '/preview' } },
    })
  })

  it('opens anew after its browser has died during a print', () => {
    const { desktop, windows } = program
    const dead = windows.openPreviewWindow()
    // During a print the preview refuses an ordinary close, and a dead window must be given up all
    // the same.
    windows.setPreviewPrinting(true)
    desktop.windows[1]!.emit('pageGone', { reason: 'browser-gone', exitCode: 0 })
    expect(windows.openPreviewWindow()).not.toBe(dead)
  })

  it('starts with the latest data, also after it was closed', () => {
    const { desktop, windows } = program
    windows.openPreviewWindow().close()
    windows.cachePreviewData(snapshot)
    windows.openPreviewWindow()
    // Index 0 is the main window, 1 the closed preview and 2 the new one.
    const preview = desktop.windows[2]!
    // The cached data waits for 'loaded'. After that, newer data is sent at once, which makes two
    // equal events.
    expect(preview.sent).toEqual([])
    preview.emit('loaded')
    windows.cachePreviewData(snapshot)
    const event = { channel: 'window:onDataChanged', payload: snapshot }
    expect(preview.sent).toEqual([event, event])
  })
})
