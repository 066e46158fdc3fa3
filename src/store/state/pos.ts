import { POSStore } from './pos_state.js'

/** The state of this page. It is empty until the engine starts it. */
export const pos = new POSStore()
