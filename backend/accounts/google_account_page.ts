import type { Reply } from '../http/http.js'

/** The page where Google would ask for the account. */
export function googleAccountPage(challenge: string, wasRefused = false): Reply {
  return { status: 200, headers: { 'content-type': 'text/html; charset=utf-8' }, body: page(challenge, wasRefused) }
}

function page(challenge: string, wasRefused: boolean): string {
  return `<!doctype html>
<html lang="id">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <link rel="icon" href="data:,">
    <title>Masuk dengan Google</title>
    <style>
      body { font: 1rem/1.5 system-ui, sans-serif; max-width: 22rem; margin: 15vh auto; padding: 0 1rem }
      h1 { font-size: 1.5rem }
      [role=alert] { color: #b3202a; font-weight: 600 }
      label, button { display: block; width: 100%; margin-top: 1rem }
      input, button { box-sizing: border-box; width: 100%; padding: .6rem; font: inherit }
    </style>
  </head>
  <body>
    <h1>Masuk dengan Google</h1>
    <p>Server lokal ini tidak terhubung ke Google. Isi email apa saja, lalu salin kode dari terminal tempat
      <code>npm start</code> berjalan: <code>Code for Google: …</code></p>
    ${wasRefused ? '<p role="alert">Kode salah atau kedaluwarsa. Kode baru sudah dicetak di terminal.</p>' : ''}
    <form method="post">
      <input type="hidden" name="challenge" value="${challenge}">
      <label>Email <input type="email" name="email" required autofocus></label>
      <label>Nama (boleh kosong) <input name="name"></label>
      <label>Kode <input name="code" required inputmode="numeric" autocomplete="one-time-code"></label>
      <button>Lanjutkan</button>
    </form>
  </body>
</html>
`
}
