/** The placeholders that replace redacted text. */
export const REDACTED = '[REDACTED]'

// The last names of each list are this application's own: the header and the fields in which its access token travels.
export const SENSITIVE_HEADER_NAMES: ReadonlySet<string> = new Set([
  'authorization',
  'cookie',
  'set-cookie',
  'x-api-key',
  'x-auth-token',
  'proxy-authorization',
  'x-access-token',
])

export const SENSITIVE_QUERY_KEYS: ReadonlySet<string> = new Set([
  'account',
  'email',
  'phone',
  'captchatoken',
  'token',
  'code',
  'userid',
  'uid',
  'sign',
  'signature',
  'accesstoken',
  'refreshtoken',
  'idtoken',
  'secret',
  'apikey',
  'password',
  'xaccesstoken',
  'authtoken',
  'identitytoken',
])

export const SENSITIVE_KEY_NAMES: ReadonlySet<string> = new Set([
  'token',
  'accesstoken',
  'authorization',
  'cookie',
  'password',
  'secret',
  'apikey',
  'deviceid',
  'hostname',
  'computername',
  'servername',
  'macaddress',
  'homedir',
  'xaccesstoken',
  'authtoken',
  'refreshtoken',
  'idtoken',
  'identitytoken',
])

/** Folds the spellings of a key into one: `access_token`, `Access-Token` and `accessToken` are the same name. */
export function normalizeKeyName(key: string): string {
  return key.replace(/[_-]/g, '').toLowerCase()
}
