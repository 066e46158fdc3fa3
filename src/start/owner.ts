import { renderSafeHtml } from '../domain/index.js'
import { emptyState } from '../markup/records.js'
import { startEngine } from './engine.js'

startEngine()
renderSafeHtml(document.getElementById('app'), emptyState('Portal Owner belum siap digunakan.', '', { icon: 'store' }))
