import { APP_CONFIG, deployment, toPlainRecord } from '../../domain/index.js'

/** What the vendor publishes about the app. */
export interface AboutConfig {
  appName: string
  appVersion: string
  devName: string
  architecture: string
  helpdeskWa: string
  helpdeskEmail: string
  /** One note a line. */
  releaseNotes: string
  updatedAt: string
}

export const DEFAULT_ABOUT_CONFIG: Readonly<AboutConfig> = Object.freeze({
  appName: APP_CONFIG.APP_NAME,
  appVersion: `${APP_CONFIG.APP_VERSION} (Build ${APP_CONFIG.APP_BUILD})`,
  devName: deployment.developerName,
  architecture: 'Cloud & Offline-First',
  helpdeskWa: deployment.supportWhatsApp,
  helpdeskEmail: deployment.supportEmail,
  releaseNotes: [
    '• Data master yang dihapus hanya dinonaktifkan, sehingga riwayat transaksinya tetap utuh.',
    '• Filter untuk melihat data yang aktif dan yang nonaktif.',
    '• Produk nonaktif tidak dapat dijual di kasir.',
    '• Status aktif tersinkron dua arah antara perangkat dan cloud.',
    '• Penjaga sesi memastikan satu terminal hanya dipakai di satu tempat.',
  ].join('\n'),
  updatedAt: '2026-10-06T00:30:00.000Z',
})

/** The defaults, overlaid with what is a text in the given record. */
export function toAboutConfig(given: unknown): AboutConfig {
  const texts = Object.entries(toPlainRecord(given)).filter(([, value]) => typeof value === 'string')
  return { ...DEFAULT_ABOUT_CONFIG, ...Object.fromEntries(texts) }
}

/** "v1.4.7" of "v1.4.7 (Build 348)". A text of another form is the version as a whole. */
export function versionOf(text: string): string {
  return /^v[^\s(]+/i.exec(text)?.[0] ?? text
}

export function releaseNoteLines(notes: string): string[] {
  return notes
    .split('\n')
    .map((line) => line.trim().replace(/^[-*•]\s*/, ''))
    .filter(Boolean)
}
