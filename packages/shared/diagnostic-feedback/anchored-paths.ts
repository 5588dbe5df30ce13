import { scanPathSegmentEnd, scanTrailingPathSegments } from './path-segments'

const PATH_PLACEHOLDER = '[REDACTED_PATH]'

// One or more backslashes, as a path has them in program text, or one slash.
const SEPARATOR = String.raw`(?:\\+|/)`
const FILE_URL = '(?:file:///?)?'

// A share's server is looked for only at the first of several backslashes, so that a long run of them is read once.
const USER_PATH_ROOT_PATTERN = new RegExp(
  `${FILE_URL}(?:/System/Volumes/Data)?(?:${[
    '/Users/',
    '/home/',
    '/private/var/folders/',
    '/var/folders/',
    `[A-Za-z]:${SEPARATOR}[Uu]sers${SEPARATOR}`,
    String.raw`(?<!\\)\\{2,}[^\s"',;<>()[\]{}${'`'}\\/]+\\+[Uu]sers\\+`,
  ].join('|')})`,
  'g',
)

const URL_SCHEME_BEFORE_PATH = /(?:^|[^0-9A-Za-z+.-])(?:https?|wss?|ftp|blob|data):$/i
const LONGEST_URL_SCHEME = 'https:'.length

/** Whether a path may begin at `start`, or what looks like one is the middle of an address or of a longer name. */
function isValidPreAnchorBoundary(text: string, start: number): boolean {
  const before = text[start - 1]
  if (before === undefined) return true
  if (text[start] === '/') {
    if (before !== ':') return !/[0-9A-Za-z_.\-~%/\\]/.test(before)
    return !URL_SCHEME_BEFORE_PATH.test(text.slice(Math.max(0, start - LONGEST_URL_SCHEME - 1), start))
  }
  return text[start] === '\\' ? !/[0-9A-Za-z_/\\]/.test(before) : !/[0-9A-Za-z_.\-/\\]/.test(before)
}

/** Whether a known folder ends at `end`: "bobby" and "bob.smith" go on after "bob". */
function isValidPostAnchorBoundary(text: string, end: number): boolean {
  const after = text[end]
  if (after === undefined || /[\s"',;<>()[\]{}`\\/=?#:!]/.test(after)) return true
  return after === '.' && !/[0-9A-Za-z_-]/.test(text[end + 1] ?? ' ')
}

/** The end of the path behind an anchor, or -1 when the anchor begins none. */
type PathScan = (text: string, anchorEnd: number) => number

function scanFromUserFolder(text: string, anchorEnd: number): number {
  const userEnd = scanPathSegmentEnd(text, anchorEnd, 'user-name')
  return userEnd === anchorEnd ? -1 : scanTrailingPathSegments(text, userEnd)
}

function scanFromKnownFolder(text: string, anchorEnd: number): number {
  return isValidPostAnchorBoundary(text, anchorEnd) ? scanTrailingPathSegments(text, anchorEnd) : -1
}

function replaceAnchoredPaths(text: string, anchor: RegExp, scanPathEnd: PathScan): string {
  let replaced = ''
  let copiedTo = 0
  anchor.lastIndex = 0
  for (let match = anchor.exec(text); match !== null; match = anchor.exec(text)) {
    if (!isValidPreAnchorBoundary(text, match.index)) {
      anchor.lastIndex = match.index + 1
      continue
    }
    const pathEnd = scanPathEnd(text, match.index + match[0].length)
    if (pathEnd === -1) continue
    replaced += text.slice(copiedTo, match.index) + PATH_PLACEHOLDER
    copiedTo = pathEnd
    anchor.lastIndex = pathEnd
  }
  return copiedTo === 0 ? text : replaced + text.slice(copiedTo)
}

/** Replaces every path that leads into some user's folder. */
export function scrubUserPaths(text: string): string {
  return replaceAnchoredPaths(text, USER_PATH_ROOT_PATTERN, scanFromUserFolder)
}

/** Replaces every path that begins with the known folder that `anchor` matches. */
export function scrubKnownFolder(text: string, anchor: RegExp): string {
  return replaceAnchoredPaths(text, anchor, scanFromKnownFolder)
}

export function escapePattern(literal: string): string {
  return literal.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&')
}

/** Matches the home folder in any case, with either separator, also doubled or as a file address. */
export function buildHomeDirAnchorPattern(homedir: string): RegExp | null {
  const folder = homedir.trim().replace(/[\\/]+$/, '')
  const parts = folder.split(/[\\/]+/).filter((part) => part !== '')
  if (folder.length < 3 || parts.length === 0) return null
  const root = folder.startsWith('/') ? `${FILE_URL}/` : ''
  return new RegExp(root + parts.map(escapePattern).join(SEPARATOR), 'gi')
}

/** Matches the folder of the user with this name, wherever users have their folders. */
export function buildUserFolderAnchorPattern(username: string): RegExp {
  const roots = `(?:/Users/|/home/|[A-Za-z]:${SEPARATOR}Users${SEPARATOR})`
  return new RegExp(FILE_URL + roots + escapePattern(username), 'gi')
}
