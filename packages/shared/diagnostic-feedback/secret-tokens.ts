import { normalizeKeyName, REDACTED, SENSITIVE_QUERY_KEYS } from './sensitive-names'

const TOKEN_PLACEHOLDER = '[REDACTED_TOKEN]'

const TOKEN_START = /eyJ|sk-|Bearer\s/g
const TOKEN_PATTERN =
  /eyJ[A-Za-z0-9_-]+\.[A-Za-z0-9_-]+\.[A-Za-z0-9_-]+|sk-[A-Za-z0-9]{20,}|Bearer\s+[A-Za-z0-9._\-+/=]{8,}/y
const WEB_TOKEN_PART = /[A-Za-z0-9_-]*/y

/** Replaces signed web tokens, secret API keys and bearer tokens. */
export function scrubTokens(text: string): string {
  let scrubbed = ''
  let copiedTo = 0
  // When no web token begins at a run of letters, none begins later in that run: each run is read once.
  let withoutWebTokenTo = 0
  TOKEN_START.lastIndex = 0
  for (let start = TOKEN_START.exec(text); start !== null; start = TOKEN_START.exec(text)) {
    const isWebToken = start[0] === 'eyJ'
    if (isWebToken && start.index < withoutWebTokenTo) continue
    TOKEN_PATTERN.lastIndex = start.index
    if (TOKEN_PATTERN.test(text)) {
      scrubbed += text.slice(copiedTo, start.index) + TOKEN_PLACEHOLDER
      copiedTo = TOKEN_PATTERN.lastIndex
      TOKEN_START.lastIndex = copiedTo
    } else if (isWebToken) {
      WEB_TOKEN_PART.lastIndex = start.index
      WEB_TOKEN_PART.test(text)
      withoutWebTokenTo = WEB_TOKEN_PART.lastIndex
    }
  }
  return copiedTo === 0 ? text : scrubbed + text.slice(copiedTo)
}

const SENSITIVE_QUERY_PARAM_PATTERN = /([?&])([A-Za-z0-9_.-]+)=([^&#\s"'`]+)/g

/** Blanks the value of every query parameter whose name says that it is private. */
export function scrubQueryValues(text: string): string {
  return text.replace(SENSITIVE_QUERY_PARAM_PATTERN, (parameter, separator: string, key: string) =>
    SENSITIVE_QUERY_KEYS.has(normalizeKeyName(key)) ? `${separator}${key}=${REDACTED}` : parameter,
  )
}

// The application's tokens have no form of their own, so they are known by the names they travel under: fields and
// headers in program text, JSON or a form, the websocket's subprotocol, and the fragment that ends a sign-in.
const QUOTE = String.raw`\\*["'${'`'}]`
const ASSIGNMENT = String.raw`(?:${QUOTE}\s*[:=]\s*${QUOTE}|\s*[:=]\s*(?:${QUOTE})?)`
const NAMED_TOKEN_PATTERN = new RegExp(
  `(${[
    `(?<![A-Za-z0-9])(?:x[_-]?)?(?:access|auth|refresh|id|identity)[_-]?token${ASSIGNMENT}`,
    '(?<![A-Za-z0-9])x[_-]?access[_-]?token_',
    String.raw`(?<![\w.-])tok(?:en)?(?:${QUOTE}\s*:\s*${QUOTE}|=(?:${QUOTE})?)`,
  ].join('|')})[A-Za-z0-9._~+/=%-]+`,
  'gi',
)

/** Blanks the application's own tokens where a text names them. */
export function scrubNamedTokens(text: string): string {
  return text.replace(NAMED_TOKEN_PATTERN, `$1${REDACTED}`)
}
