/*
 * Puts one handler behind the whole `cloud:` group: the sender is checked first, then the cloud's
 * code is awaited, then the channel is looked up among its handlers and called.
 */
import type { CloudChannel } from '@bridge/cloud/cloudChannels'
import type { RequestSender } from '@shell/desktopShell'
import type { Program } from '../program'
import { refuseChannel, type RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { CloudHandlers } from './requests/handlerTypes'

/** Requests stand from the start; each waits for the cloud's code when it is used. */
export function registerCloud(
  registry: RequestRegistry,
  { cloud, senders }: Pick<Program, 'cloud'> & { senders: SenderRules },
): void {
  registry.handleGroup('cloud:', async (sender, channel, args) => {
    // Before the await, so that a refused sender neither waits for the loading nor starts it.
    assertSender(senders, channel, sender)
    const { handlers } = await cloud()
    return isChannelOf(handlers, channel)
      ? handlers[channel](...args)
      : refuseChannel(sender, channel)
  })
}

function isChannelOf(handlers: CloudHandlers, channel: string): channel is CloudChannel {
  // Own keys only: an inherited name such as `toString` is no channel.
  return Object.hasOwn(handlers, channel)
}

function assertSender(senders: SenderRules, channel: string, sender: RequestSender): void {
  if (channel !== 'cloud:getState') senders.assertMainSender(sender)
  else senders.assertMainOrPreview(sender, '仅主窗口与预览窗口可读取专业版状态')
}
