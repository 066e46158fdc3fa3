/*
 * Renders the sign-in form as one HTML reply with inline styles and no script. The same markup
 * serves a first visit and a retry: passing the refused form adds the alert, refills e-mail and
 * name, and moves the focus to the code field. The form has no action, so it posts to the address
 * it was loaded from and the query with the return address comes along again. The hidden challenge
 * ties the typed code to the one that was sent.
 */
import type { Reply } from '../http/http.js'

/** The page where Google would ask for the account. After a wrong code it keeps what else was typed. */
export function googleAccountPage(challenge: string, refused?: URLSearchParams): Reply {
  return { status: 200, headers: { 'content-type': 'text/html; charset=utf-8' }, body: page(challenge, refused) }
}

function page(challenge: string, refused?: URLSearchParams): string {
  // Typed text returns inside double-quoted attributes, so a quote in it must not close the value:
  // A"B is written as A&#34;B. On a first visit the fields are blank.
  const typed = (name: string) => (refused?.get(name) ?? '').replace(/[&"<]/g, (sign) => `&#${sign.charCodeAt(0)};`)
  return `<!doctype html>
<html lang="id">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <link rel="icon" href="data:,">
    <title>Masuk dengan Google</title>
    <style>
      body { font: 1rem/1.5 system-ui, sans-serif; max-width: 24rem; margin: 8vh auto; padding: 0 1rem; color: #1b2233 }
      code { white-space: nowrap }
      h1 { font-size: 1.5rem }
      [role=alert] { color: #b3202a; font-weight: 600 }
      label, button { display: block; width: 100%; margin-top: 1rem }
      input, button { box-sizing: border-box; width: 100%; padding: .6rem; font: inherit }
      input, button { border: 1px solid #c9ceda; border-radius: .6rem }
      button { border: 0; color: #fff; background: #b3202a; font-weight: 600 }
    </style>
  </head>
  <body>
    <h1>Masuk dengan Google</h1>
    <p>Server lokal ini tidak terhubung ke Google. Isi email apa saja, lalu salin kode dari terminal tempat
      <code>npm start</code> berjalan: <code>Code for Google: …</code></p>
    ${refused ? '<p role="alert">Kode salah atau kedaluwarsa. Kode baru sudah dicetak di terminal.</p>' : ''}
    <form method="post">
      <input type="hidden" name="challenge" value="${challenge}">
      <label>Email <input type="email" name="email" value="${typed('email')}" required${refused ? '' : ' autofocus'}></label>
      <label>Nama (boleh kosong) <input name="name" value="${typed('name')}"></label>
      <label>Kode <input name="code" required inputmode="numeric" autocomplete="one-time-code"${refused ? ' autofocus' : ''}></label>
      <button>Lanjutkan</button>
    </form>
  </body>
</html>
`
}
