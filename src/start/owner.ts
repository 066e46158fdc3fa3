import { emptyState } from '../markup/records.js'
import { renderInto } from '../shell/page_elements.js'
import { startEngine } from './engine.js'

startEngine()
renderInto('app', emptyState('Portal Owner belum siap digunakan.', '', { icon: 'store' }))
