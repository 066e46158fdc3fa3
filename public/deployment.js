// Settings of this installation. Change them here and reload the pages: nothing has to be built again.
globalThis.VELMORAN_DEPLOYMENT = {
  // The backend and its cloud mirror, without a slash at the end, and their public (anonymous) API keys.
  primaryUrl: 'https://api.velmoran.example',
  primaryAnonKey: 'eyJhbGciOiJIUzI1NiJ9.eyJyb2xlIjoiYW5vbiJ9.cHJpbWFyeS1leGFtcGxl',
  mirrorUrl: 'https://velmoran.mirror-host.example',
  mirrorAnonKey: 'eyJhbGciOiJIUzI1NiJ9.eyJyb2xlIjoiYW5vbiJ9.bWlycm9yLWV4YW1wbGU',
  // The domain under which the mirror's provider hosts its projects.
  mirrorProviderDomain: 'mirror-host.example',
  // Hosts of former backends. A device whose settings still name one is led to the backend above.
  formerBackendHosts: ['wildcard-dns.example', 'velmoran-former.example'],

  // The product's web site, the hosts that serve these pages, and the service that serves preview builds.
  // A page on any other host takes that host for its backend, whatever `primaryUrl` says: name yours here.
  webUrl: 'https://velmoran.example',
  productHosts: ['velmoran.example', 'www.velmoran.example', 'dev.velmoran.example', 'demo.velmoran.example'],
  previewDomain: 'preview-host.example',
  // The domain of developers' quick tunnels, and a word in the hosts of their other tunnelling service.
  tunnelDomain: 'quick-tunnel.example',
  tunnelService: 'tunnel-service',
  // Where the Android app finds its updates.
  downloadUrl: 'https://download.velmoran.example',
  // The listing of apps in the store that sells the Android app, and the app's id there.
  appStoreUrl: 'https://app-store.example/apps/details',
  androidAppId: 'example.velmoran.duzud',

  // Support.
  supportWhatsApp: '6281200000001',
  placeholderWhatsApp: '6281234567890',
  supportEmail: 'support@velmoran.example',
  placeholderEmailDomain: 'mail.example',
  // Who is named as the developer in the settings.
  developerName: 'Velmoran Duzud',

  // Mixed into the digest of a PIN. Changing it makes stored PIN digests unusable.
  pinSalt: 'VELMORAN_DUZUD_OWNER_PIN_SALT_2026_ID',
  // Marks a hand-off from the vendor's console that brings no token. No backend takes it.
  vendorPlaceholderToken: 'vendor-sso-auth',
  // The PIN that new cashier accounts start with. Whoever still has it is warned about.
  defaultCashierPin: '7294',
}
