import { brand } from '@brands/registry'
import { scene } from '@/config/scene'
import { judgeClickSeries } from '@/controls/clickSeries'
import { applyBrandTheme } from './start/brandTheme'
import { keepUndoInField } from './start/fieldUndo'
import { mountApp } from './start/mountApp'
import './styles/index.css'

document.title = scene.appTitle
applyBrandTheme(document.documentElement, brand.theme)
keepUndoInField()
judgeClickSeries()
mountApp()
