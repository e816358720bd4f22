import { brand } from '@brands/registry'
import { scene } from '@/config/scene'
import { keepKeyboardInPanes } from './controls/keyboard'
import { applyBrandTheme } from './start/brandTheme'
import { keepDoubleClicksOnTheirControl } from './start/doubleClicks'
import { keepUndoInField } from './start/fieldUndo'
import { mountApp } from './start/mountApp'
import { selectNumbersOnClick } from './start/numberClicks'
import './styles/index.css'

document.title = scene.appTitle
applyBrandTheme(document.documentElement, brand.theme)
keepUndoInField()
keepDoubleClicksOnTheirControl()
keepKeyboardInPanes()
selectNumbersOnClick()
mountApp()
