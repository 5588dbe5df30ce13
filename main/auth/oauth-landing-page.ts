/*
 * Builds the HTML page that finishes a sign-in inside the browser. Its script reads `tok` from the
 * address's fragment, which browsers do not send to a server, and posts it with the state to
 * `submitPath`. The heading and detail then switch to the success texts on a 2xx answer. A missing
 * token, another status or a failed request leads to the failure texts.
 */
import type { AppLocale } from '#shared/identity/app-locale'
import { LANDING_TEXTS } from './oauth-landing-texts'

/**
 * The page to which the browser returns after a sign-in. It takes the token out of the address, and out of the
 * browser's history, before it does anything else.
 */
export function renderLandingPage(submitPath: string, state: string, locale: AppLocale): string {
  const texts = LANDING_TEXTS[locale]
  // Values enter the script through `JSON.stringify`, so a quote in a text cannot end its string
  // literal. A fragment `#a=1&tok=x%20y` yields the token "x y"; a malformed percent escape makes
  // `decodeURIComponent` throw and counts as no token. Replacing the address with
  // `location.pathname` drops the query as well, and with it the state.
  return `<!doctype html>
<html lang="${locale}">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <title>tessaLoom</title>
    <style>
      :root { color-scheme: light dark; font: 15px/1.6 -apple-system, system-ui, sans-serif }
      body { display: grid; place-content: center; min-height: 100vh; margin: 0; text-align: center }
      h1 { margin: 0; font-size: 21px; font-weight: 600 }
      p { margin: 8px 0 0; opacity: .7 }
    </style>
  </head>
  <body>
    <h1 id="title">${texts.finishing}</h1>
    <p id="detail">${texts.wait}</p>
    <script>
      const show = (title, detail) => {
        document.getElementById('title').textContent = title
        document.getElementById('detail').textContent = detail
      }
      const readToken = () => {
        const match = /(?:^#|&)tok=([^&]*)/.exec(location.hash)
        try {
          return match ? decodeURIComponent(match[1]) : ''
        } catch {
          return ''
        }
      }
      const identityToken = readToken()
      history.replaceState(null, '', location.pathname)
      const fail = () => show(${JSON.stringify(texts.failed)}, ${JSON.stringify(texts.retry)})
      if (identityToken === '') fail()
      else {
        fetch(${JSON.stringify(submitPath)}, {
          method: 'POST',
          headers: { 'content-type': 'application/json' },
          body: JSON.stringify({ identityToken, state: ${JSON.stringify(state)} }),
        }).then((response) => {
          if (response.ok) show(${JSON.stringify(texts.done)}, ${JSON.stringify(texts.goOn)})
          else fail()
        }, fail)
      }
    </script>
  </body>
</html>`
}
