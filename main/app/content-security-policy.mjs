// Plain JavaScript, because the page server and the development server import it without a build.
import { createHash } from 'node:crypto'

const INLINE_SCRIPT = /<script(?![^>]*\ssrc=)[^>]*>([\s\S]*?)<\/script>/g

/**
 * The policy for our page file: only our own script files and the inline scripts of this very text may run, so markup
 * in a note or a reply cannot. Connections, images and styles are not restricted.
 */
export function createContentSecurityPolicy(html) {
  const hashes = Array.from(html.matchAll(INLINE_SCRIPT), ([, script]) => {
    // The HTML parser normalises line endings before the browser hashes the script.
    const hash = createHash('sha256').update(script.replace(/\r\n?/g, '\n')).digest('base64')
    return `'sha256-${hash}'`
  })
  return [
    ['script-src', "'self'", ...hashes, "'wasm-unsafe-eval'"].join(' '),
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join('; ')
}
