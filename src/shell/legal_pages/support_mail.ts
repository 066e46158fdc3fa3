import { deployment } from '../../domain/index.js'

/** Gives the page's mail links the support address of this installation. */
export function linkSupportMail(): void {
  for (const link of document.querySelectorAll<HTMLAnchorElement>('a[href^="mailto:"]')) {
    link.href = link.href.replace('mailto:', `mailto:${deployment.supportEmail}`)
    link.textContent = deployment.supportEmail
  }
}
