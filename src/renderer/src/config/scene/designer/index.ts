import { codeGroups } from './codeGroups'
import { pane } from './pane'
import { propertyGroups } from './propertyGroups'
import { toolbars } from './toolbars'

export const designer = { ...pane, ...toolbars, ...propertyGroups, ...codeGroups }
