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
/** A step back would call off the way to the next page. */
let isLeaving = false

export function letBackCloseLayers(): void {
  depth = depthHere()

  window.addEventListener('popstate', () => {
    const steps = depth - depthHere()
    depth = depthHere()
    if (depth === 0) history.scrollRestoration = 'auto'
    if (steps > 0) isTouched = false
    for (let step = 0; step < steps; step++) closeTopLayer()
    follow()
  })
  for (const type of ['pointerup', 'keydown']) {
    window.addEventListener(type, () => settle(true), true)
  }
  window.addEventListener('pageshow', () => settle(false))
  window.addEventListener('beforeunload', () => {
    isLeaving = true
  })
  // Dialogs and menus open and close by a class, a question by its attribute.
  new MutationObserver(follow).observe(document.body, { subtree: true, attributeFilter: ['class', 'open'] })
  follow()
}

function settle(isTouch: boolean): void {
  if (isTouched && !isLeaving) return
  isLeaving = false
  isTouched ||= isTouch
  follow()
}

function follow(): void {
  if (isLeaving || depthHere() !== depth) return
  const open = countLayers()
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
