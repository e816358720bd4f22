import type { CloudChannel } from '@bridge/cloud/cloudChannels'
import type { RequestSender } from '@shell/desktopShell'
import type { Program } from '../program'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { Cloud } from './openCloud'
import { setPrinterSessionSource } from './printerPolicy'
import { CLOUD_CHANNELS } from './requests/channelNames'

/** Channels and guards stand from the start; each waits for the cloud's code when it is used. */
export function registerCloud(
  registry: RequestRegistry,
  { cloud, senders }: Pick<Program, 'cloud'> & { senders: SenderRules },
): void {
  setPrinterSessionSource(async () => (await cloud()).printerFacts())

  for (const channel of CLOUD_CHANNELS) {
    registry.handle(channel, async (sender, ...args) => {
      assertSender(senders, channel, sender)
      return answer(await cloud(), channel, args)
    })
  }
}

function answer({ handlers }: Cloud, channel: CloudChannel, args: unknown[]) {
  return handlers[channel](...args)
}

function assertSender(senders: SenderRules, channel: CloudChannel, sender: RequestSender): void {
  if (channel !== 'cloud:getState') senders.assertMainSender(sender)
  else senders.assertMainOrPreview(sender, '仅主窗口与预览窗口可读取专业版状态')
}
