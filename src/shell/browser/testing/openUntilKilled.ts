import { startBrowserProcess } from '../browserProcess'

// A process of its own, so that a test can kill it while its page objects to being closed.
const [profileFolder = ''] = process.argv.slice(2)
const OBJECTION = `addEventListener('beforeunload', (event) => event.preventDefault())`

const { devtools, messages } = startBrowserProcess(profileFolder, ['--app=data:text/html,page'])
messages.resume()
devtools.browser.on('Target.attachedToTarget', async ({ sessionId }) => {
  const page = devtools.session(sessionId)
  await page.send('Page.enable')
  await page.send('Runtime.evaluate', { expression: OBJECTION, userGesture: true })
  process.send?.('open')
})
void devtools.browser.send('Target.setAutoAttach', {
  autoAttach: true,
  waitForDebuggerOnStart: false,
  flatten: true,
})
