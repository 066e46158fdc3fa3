/* Imports nothing: it is also built into the page's inline script. */

const PATIENCE_MS = 5_000

/** Covers a till that can't start. It carries its own look, since the style sheet may be what is missing. */
export function showFailureScreen(id: string, message: string): void {
  if (document.getElementById(id)) return
  const screen = document.createElement('div')
  screen.id = id
  screen.role = 'alert'
  screen.style.cssText = `position: fixed; inset: 0; z-index: 2147483647; display: grid; place-content: center;
    justify-items: center; gap: 24px; padding: 24px; color: #fff; background: #1b2233f5; text-align: center`
  const text = document.createElement('p')
  text.textContent = message
  text.style.cssText = 'max-width: 32em; margin: 0'
  const button = document.createElement('button')
  button.textContent = 'Coba lagi'
  button.style.cssText = `min-height: 48px; padding: 0 24px; border: 0; border-radius: 12px; color: #1b2233;
    background: #fff; font: inherit`
  button.addEventListener('click', () => {
    button.disabled = true
    button.textContent = 'Memuat...'
    void fetchFilesAnew().then(() => location.reload())
  })
  screen.append(text, button)
  document.body.append(screen)
  button.focus()
}

/** A broken file may lie in the browser's cache or in the offline copy, which both take the server's in its place. */
export async function fetchFilesAnew(): Promise<void> {
  const own = performance
    .getEntriesByType('resource')
    .filter(({ name }) => name.startsWith(`${location.origin}/assets/`))
  const signal = AbortSignal.timeout(PATIENCE_MS)
  await Promise.allSettled(own.map(({ name }) => fetch(name, { cache: 'reload', signal })))
}
