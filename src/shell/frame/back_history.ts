import { fieldsOf } from '../../domain/index.js'
import { closeTopLayer, countLayers } from '../dialogs/layers.js'

/*
 * Each layer over the page has one entry of the browser's history, which knows how many lay there. So going back closes
 * the topmost, and leaves the page only where nothing lies over it.
 */

/** How many entries are ours, once a step back that the page has made itself has arrived. */
let depth = 0
/** Browsers pass over entries that a page has added since the last way back without being touched. */
let isTouched = false
/** A step back would call off the way to the next page, however often somebody taps until that comes. */
let isLeaving = false

export function letBackCloseLayers(): void {
  depth = depthHere()

  window.addEventListener('popstate', () => {
    const steps = depth - depthHere()
    depth = depthHere()
    isLeaving = false
    if (depth === 0) history.scrollRestoration = 'auto'
    if (steps > 0) isTouched = false
    for (let step = 0; step < steps; step++) closeTopLayer()
    // A sale that is being written stays open, and needs its entry: none can be added before the next touch.
    const kept = Math.min(countLayers() - depth, steps)
    if (kept > 0) {
      history.go(kept)
      depth += kept
    }
    follow()
  })
  for (const type of ['pointerup', 'keydown']) window.addEventListener(type, takeTouch, true)
  window.addEventListener('pageshow', () => {
    isLeaving = false
    follow()
  })
  window.addEventListener('beforeunload', () => {
    isLeaving = true
  })
  // Dialogs and menus open and close by a class, a question by its attribute.
  new MutationObserver(follow).observe(document.body, { subtree: true, attributeFilter: ['class', 'open'] })
  follow()
}

function takeTouch(): void {
  if (isTouched) return
  isTouched = true
  follow()
}

function follow(): void {
  if (depthHere() !== depth) return
  const open = countLayers()
  // The page has stayed, as for a download or a printer's app.
  if (open > depth) isLeaving = false
  if (isLeaving) return
  if (open < depth) {
    history.go(open - depth)
    depth = open
  }
  for (; isTouched && depth < open; depth++) {
    // The page stays where a closed menu has led it.
    history.scrollRestoration = 'manual'
    history.pushState({ ...fieldsOf(history.state), layers: depth + 1 }, '')
  }
}

function depthHere(): number {
  return Number(fieldsOf(history.state).layers ?? 0)
}
