/**
 * Replaces hardware addresses and host names in a text with placeholders. Host names are found by
 * their ending: the code walks back from it to a possible first character, and a sticky pattern
 * then confirms the whole name from there. The host-name patterns are shared constants that
 * remember a position, so `lastIndex` is set before each search with them.
 */
const MAC_PLACEHOLDER = '[REDACTED_MAC]'
const HOST_PLACEHOLDER = '[REDACTED_HOST]'

/**
 * The look-arounds demand exactly six pairs: with a seventh joined by a colon, the whole run stays
 * as it is.
 */
const COLON_MAC_PATTERN = /(?<![0-9A-Za-z:])(?:[0-9A-Fa-f]{2}:){5}[0-9A-Fa-f]{2}(?![0-9A-Za-z:])/g
const HYPHEN_MAC_PATTERN = /(?<![0-9A-Za-z-])(?:[0-9A-Fa-f]{2}-){5}[0-9A-Fa-f]{2}(?![0-9A-Za-z-])/g
const CISCO_MAC_PATTERN = /(?<![0-9A-Za-z.])(?:[0-9A-Fa-f]{4}\.){2}[0-9A-Fa-f]{4}(?![0-9A-Za-z.])/g

export function scrubMacAddresses(text: string): string {
  return text
    .replace(COLON_MAC_PATTERN, MAC_PLACEHOLDER)
    .replace(HYPHEN_MAC_PATTERN, MAC_PLACEHOLDER)
    .replace(CISCO_MAC_PATTERN, MAC_PLACEHOLDER)
}

/**
 * A kind of host name that is known by its ending. It is looked for from there backwards, which reads a text once;
 * searching from the front would read a long run of letters again from each of them.
 */
interface HostNameKind {
  readonly ending: RegExp
  readonly firstCharacter: RegExp
  readonly wholeName: RegExp
  readonly maxLengthBeforeEnding: number
}

/**
 * The limit of 63 is the most that `wholeName` accepts before the ending: one character, up to 61
 * more and a last one.
 */
const LOCAL_DOMAIN_HOSTNAME: HostNameKind = {
  ending: /\.(?:local|localdomain|lan|home\.arpa)\b/gi,
  firstCharacter: /\b[A-Za-z0-9]/g,
  wholeName: /[A-Za-z0-9](?:[A-Za-z0-9._-]{0,61}[A-Za-z0-9])?\.(?:local|localdomain|lan|home\.arpa)\b/iy,
  maxLengthBeforeEnding: 63,
}

const DEVICE_HOSTNAME: HostNameKind = {
  ending: /-(?:MacBook|iMac|Mac-mini|Mac-Studio|Mac-Pro|mbp|mba|PC|Laptop|Desktop)\b/gi,
  firstCharacter: /\b\w/g,
  wholeName:
    /[A-Za-z0-9._-]+-(?:MacBook(?:-Pro|-Air)?|iMac|Mac-mini|Mac-Studio|Mac-Pro|mbp|mba|PC|Laptop|Desktop)(?:\.[A-Za-z0-9.-]+)?\b/iy,
  maxLengthBeforeEnding: Number.POSITIVE_INFINITY,
}

/**
 * Walks back over name characters, then forward to the first one that may begin a name. The result
 * can lie at or behind the ending, which the caller takes as "no name here".
 */
function findNameStart(text: string, earliest: number, endingStart: number, firstCharacter: RegExp): number {
  let runStart = endingStart
  while (runStart > earliest && /[A-Za-z0-9._-]/.test(text[runStart - 1] ?? ' ')) runStart -= 1
  firstCharacter.lastIndex = runStart
  return firstCharacter.exec(text)?.index ?? endingStart
}

function scrubHostNamesOfKind(text: string, kind: HostNameKind): string {
  const { ending, firstCharacter, wholeName, maxLengthBeforeEnding } = kind
  let scrubbed = ''
  let copiedTo = 0
  ending.lastIndex = 0
  for (let match = ending.exec(text); match !== null; match = ending.exec(text)) {
    const earliest = Math.max(copiedTo, match.index - maxLengthBeforeEnding)
    const start = findNameStart(text, earliest, match.index, firstCharacter)
    wholeName.lastIndex = start
    if (start >= match.index || !wholeName.test(text)) continue
    // In "my bobs-macbook-pro" the ending stands at 7 and the name starts at 3, so "my " is copied
    // and the placeholder follows.
    scrubbed += text.slice(copiedTo, start) + HOST_PLACEHOLDER
    copiedTo = wholeName.lastIndex
    // A name may hold a second ending, as in "a.local.lan", so the search goes on behind the whole
    // name.
    ending.lastIndex = copiedTo
  }
  return copiedTo === 0 ? text : scrubbed + text.slice(copiedTo)
}

/** Replaces names in local domains and names such as "bobs-macbook-pro". */
export function scrubHostNames(text: string): string {
  return scrubHostNamesOfKind(scrubHostNamesOfKind(text, LOCAL_DOMAIN_HOSTNAME), DEVICE_HOSTNAME)
}
