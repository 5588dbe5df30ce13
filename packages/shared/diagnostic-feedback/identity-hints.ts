import {
  buildHomeDirAnchorPattern,
  buildUserFolderAnchorPattern,
  escapePattern,
  scrubKnownFolder,
} from './anchored-paths'

/** What the operating system knows about its user, which must not appear in a report. */
export interface RedactionHints {
  readonly homedir?: string
  readonly hostname?: string
  readonly username?: string
}

/** Words that a log is full of: a user or a machine with such a name is not looked for. */
const RESERVED_USERNAME_WORDS: ReadonlySet<string> = new Set([
  'admin',
  'app',
  'browser',
  'darwin',
  'default',
  'desktop',
  'dev',
  'development',
  'electron',
  'error',
  'false',
  'guest',
  'home',
  'info',
  'linux',
  'local',
  'localhost',
  'mac',
  'main',
  'node',
  'null',
  'prod',
  'production',
  'renderer',
  'root',
  'staff',
  'system',
  'test',
  'true',
  'unknown',
  'user',
  'users',
  'warning',
  'web',
  'win32',
  'windows',
])

interface IdentityRule {
  /** What a text must hold, in lower case, for the rule to find anything; null when only the rule itself can tell. */
  readonly trigger: string | null
  apply(text: string): string
}

// Letters outside ASCII change their case in more than one way, which only the pattern itself follows.
const triggerOf = (literal: string) => (/^[\x20-\x7e]+$/.test(literal) ? literal.toLowerCase() : null)

function isDistinctive(name: string): boolean {
  return name.length >= 3 && !RESERVED_USERNAME_WORDS.has(name.toLowerCase())
}

function createFolderRules(homedir: string, username: string): IdentityRule[] {
  const rules: IdentityRule[] = []
  const home = buildHomeDirAnchorPattern(homedir)
  if (home !== null) {
    const lastPart = homedir.split(/[\\/]+/).findLast((part) => part.trim() !== '') ?? ''
    rules.push({ trigger: triggerOf(lastPart.trim()), apply: (text) => scrubKnownFolder(text, home) })
  }
  if (username.length >= 2) {
    const folder = buildUserFolderAnchorPattern(username)
    rules.push({ trigger: triggerOf(username), apply: (text) => scrubKnownFolder(text, folder) })
  }
  return rules
}

function createHostRule(name: string): IdentityRule {
  const host = new RegExp(`(?<![0-9A-Za-z_-])${escapePattern(name)}(?![0-9A-Za-z_-])`, 'gi')
  return { trigger: triggerOf(name), apply: (text) => text.replace(host, '[REDACTED_HOST]') }
}

function createHostRules(hostname: string): IdentityRule[] {
  if (hostname.length < 2) return []
  const shortName = hostname.replace(/\.(?:local|localdomain|lan|home\.arpa)$/i, '')
  const hasShortName = shortName !== hostname && isDistinctive(shortName)
  return hasShortName ? [createHostRule(hostname), createHostRule(shortName)] : [createHostRule(hostname)]
}

function createUserRules(username: string): IdentityRule[] {
  if (!isDistinctive(username)) return []
  const user = new RegExp(`(?<![0-9A-Za-z_[\\]-])${escapePattern(username)}(?![0-9A-Za-z_[\\]-])`, 'gi')
  return [{ trigger: triggerOf(username), apply: (text) => text.replace(user, '[REDACTED_USER]') }]
}

function createIdentityRules(hints: RedactionHints): IdentityRule[] {
  const username = hints.username?.trim() ?? ''
  return [
    ...createFolderRules(hints.homedir ?? '', username),
    ...createHostRules(hints.hostname?.trim() ?? ''),
    ...createUserRules(username),
  ]
}

// The core redacts every line of its log with one record of hints, so their patterns are built once.
const rulesByHints = new WeakMap<RedactionHints, IdentityRule[]>()

/** Replaces the user's folder, the machine's name and the user's name. `lowerText` is the text in lower case. */
export function applyIdentityHints(text: string, lowerText: string, hints: RedactionHints): string {
  let rules = rulesByHints.get(hints)
  if (rules === undefined) {
    rules = createIdentityRules(hints)
    rulesByHints.set(hints, rules)
  }
  let scrubbed = text
  for (const rule of rules) {
    if (rule.trigger === null || lowerText.includes(rule.trigger)) scrubbed = rule.apply(scrubbed)
  }
  return scrubbed
}
