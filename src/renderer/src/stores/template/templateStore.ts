import { defineStore } from 'pinia'
import { bindingActions } from './bindingActions'
import { elementActions } from './elementActions'
import { fileActions } from './fileActions'
import { lockActions } from './lockActions'
import { placementActions } from './placementActions'
import { templateActions } from './templateActions'
import { createTemplateDocument } from './templateDocument'

/** The label templates of the open project, with the designer's selection and undo history. */
export const useTemplateStore = defineStore('template', () => {
  const document = createTemplateDocument()
  return {
    templates: document.templates,
    activeTemplateId: document.activeTemplateId,
    selectedIds: document.selectedIds,
    activeTemplate: document.activeTemplate,
    activeBarcodeFormat: document.activeBarcodeFormat,
    /** False: no change can be undone, nor any made before. */
    keepsHistory: document.keepsHistory,
    canUndo: document.canUndo,
    canRedo: document.canRedo,
    history: document.history,
    readOnly: document.readOnly,
    setReadOnly: document.setReadOnly,
    setTemplates: document.setTemplates,
    setSelection: document.setSelection,
    setActiveTemplate: document.setActiveTemplate,
    undo: document.undo,
    redo: document.redo,
    ...elementActions(document),
    ...placementActions(document),
    ...templateActions(document),
    ...lockActions(document),
    ...fileActions(document),
    ...bindingActions(document),
  }
})
