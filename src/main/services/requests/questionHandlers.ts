import { scene } from '@/config/scene'
import type { MessageBoxOptions, ShellDialogs, ShellWindow } from '@shell/desktopShell'
import type { RequestRegistry } from './requestRegistry'
import type { SenderRules } from './senderRules'

interface QuestionServices {
  shell: { dialogs: Pick<ShellDialogs, 'showMessage'> }
  senders: SenderRules
}

type Question = Pick<MessageBoxOptions, 'title' | 'message' | 'detail' | 'buttons'>

/** Questions that the main window's page has the system ask. */
export function registerQuestionHandlers(
  registry: RequestRegistry,
  { shell, senders }: QuestionServices,
): void {
  /** The first button is the default, the last stands for closing the box. */
  const ask = (owner: ShellWindow, question: Question) =>
    shell.dialogs.showMessage(
      {
        type: 'question',
        ...question,
        defaultButton: 0,
        cancelButton: question.buttons.length - 1,
      },
      owner,
    )

  registry.handle('window:confirmSave', async (sender, unsavedPieces) => {
    senders.assertMainSender(sender)
    const pieces = Number(unsavedPieces)
    const button = await ask(sender.window, {
      title: scene.appTitle,
      message: scene.closeQuestion,
      detail: pieces > 0 ? scene.unsavedPieces(pieces) : undefined,
      buttons: [scene.save, scene.discard, scene.cancel],
    })
    return (['save', 'discard'] as const)[button] ?? 'cancel'
  })

  registry.handle('window:confirmRecovery', async (sender) => {
    senders.assertMainSender(sender)
    const button = await ask(sender.window, {
      title: scene.appTitle,
      message: scene.recoveryQuestion,
      buttons: [scene.recover, scene.abandon],
    })
    return button === 0
  })

  registry.handle('window:confirmTemplateLabelSize', async (sender, ...sizes) => {
    const [currentWidth, currentHeight, importedWidth, importedHeight] = sizes
    assertLabelSize(currentWidth)
    assertLabelSize(currentHeight)
    assertLabelSize(importedWidth)
    assertLabelSize(importedHeight)
    senders.assertMainSender(sender)
    const texts = scene.templateImport
    const button = await ask(sender.window, {
      title: texts.title,
      message: texts.sizeQuestion,
      detail: texts.sizeDetail(currentWidth, currentHeight, importedWidth, importedHeight),
      buttons: [texts.useCurrentLabel, texts.useImportedLabel, texts.cancel],
    })
    return (['current', 'imported'] as const)[button] ?? 'cancel'
  })
}

function assertLabelSize(value: unknown): asserts value is number {
  if (!Number.isFinite(value) || Number(value) <= 0) {
    throw new Error('标签尺寸必须是大于 0 的有限数字')
  }
}
