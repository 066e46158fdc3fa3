import { renderSafeHtml, safeHtml } from '../domain/index.js'

/** Covers a till that can't start. It carries its own look, since the style sheet may be what is missing. */
export function showFailureScreen(id: string, message: string): void {
  if (document.getElementById(id)) return
  const screen = document.createElement('div')
  screen.id = id
  screen.role = 'alert'
  screen.style.cssText = `position: fixed; inset: 0; z-index: 2147483647; display: grid; place-content: center;
    justify-items: center; gap: 24px; padding: 24px; color: #fff; background: #1b2233f5; text-align: center`
  renderSafeHtml(
    screen,
    safeHtml`<p style="max-width: 32em; margin: 0">${message}</p>
      <button type="button" style="min-height: 48px; padding: 0 24px; border: 0; border-radius: 12px; color: #1b2233;
        background: #fff; font: inherit">Coba lagi</button>`,
  )
  document.body.append(screen)
  const button = screen.querySelector('button')
  button?.addEventListener('click', () => location.reload())
  button?.focus()
}
