import { scene } from '@/config/scene'
import { inferBarcodeFormat } from '@/core/document/barcodeFormat'
import type { BarcodeFormat, LabelElement, LabelLayout, Template } from '@/core/document/records'
import { convertCodeElement } from '@/core/elements/convertCodeElement'
import { clone, newId, now } from '@/core/identifiers'
import type { TemplateDocument } from './templateDocument'

/** The templates as a whole: their list, names, paper and kind of barcode. */
export function templateActions(document: TemplateDocument) {
  const { templates, activeTemplate, activeBarcodeFormat, readOnly, templateById, commit } =
    document

  function createTemplate(
    name: string,
    label: LabelLayout | undefined = activeTemplate.value?.label,
    barcodeFormat: BarcodeFormat = activeBarcodeFormat.value,
  ): boolean {
    const trimmed = name.trim()
    if (trimmed === '') return false
    return commit(scene.designer.defaultTemplateName, (draft) => {
      const id = newId('template')
      const time = now()
      draft.add({
        id,
        name: trimmed,
        createdAt: time,
        updatedAt: time,
        ...(label && { label: clone(label) }),
        barcodeFormat,
        autoCompleteBarcodeCheckDigit: true,
        elements: [],
      })
      draft.activeTemplateId = id
    })
  }

  function renameTemplate(id: string, name: string): boolean {
    const trimmed = name.trim()
    const template = templateById(id)
    if (!template || trimmed === '' || trimmed === template.name) return false
    return commit(scene.designer.properties, (draft) => draft.update(id, { name: trimmed }))
  }

  /** One template always remains. The active one is followed by one of the wanted, if any is left. */
  function deleteTemplate(id: string, wantedIds: readonly string[] = []): boolean {
    if (templates.value.length <= 1 || !templateById(id)) return false
    return commit(scene.deleteRows, (draft) => {
      draft.remove(id)
      if (draft.activeTemplateId !== id) return
      const wanted = draft.templates.find((template) => wantedIds.includes(template.id))
      draft.activeTemplateId = (wanted ?? draft.templates[0])?.id ?? ''
    })
  }

  function setActiveTemplateLabel(label: LabelLayout): boolean {
    const active = activeTemplate.value
    if (!active || JSON.stringify(active.label) === JSON.stringify(label)) return false
    return commit(scene.paperDialog.title, (draft) =>
      draft.update(active.id, { label: clone(label) }),
    )
  }

  /** Whoever goes back at once gets his own codes again, with their sizes and looks. */
  const formerOf = new WeakMap<Template, Template>()

  /** How many codes changed their kind. */
  function setActiveTemplateBarcodeFormat(format: BarcodeFormat): number {
    const active = activeTemplate.value
    if (!active || readOnly.value) return 0
    const [from, to] =
      format === 'QRCODE' ? (['barcode', 'qrcode'] as const) : (['qrcode', 'barcode'] as const)
    const isOther = ({ type }: LabelElement) => type === from
    if (active.barcodeFormat === format && !active.elements.some(isOther)) return 0

    const former = formerOf.get(active)
    const elements =
      former && inferBarcodeFormat(former) === format
        ? former.elements
        : active.elements.map((element) =>
            isOther(element) ? convertCodeElement(element, to, active.label?.width) : element,
          )
    const isCommitted = commit(scene.controlBar.barcodeType, (draft) => {
      draft.update(active.id, { barcodeFormat: format, elements })
      formerOf.set(draft.current(), active)
    })
    return isCommitted ? elements.filter((each) => !active.elements.includes(each)).length : 0
  }

  function setActiveTemplateAutoCompleteCheckDigit(isOn: boolean): boolean {
    const active = activeTemplate.value
    if (!active || (active.autoCompleteBarcodeCheckDigit ?? true) === isOn) return false
    return commit(scene.controlBar.barcodeType, (draft) =>
      draft.update(active.id, { autoCompleteBarcodeCheckDigit: isOn }),
    )
  }

  return {
    createTemplate,
    renameTemplate,
    deleteTemplate,
    setActiveTemplateLabel,
    setActiveTemplateBarcodeFormat,
    setActiveTemplateAutoCompleteCheckDigit,
  }
}
