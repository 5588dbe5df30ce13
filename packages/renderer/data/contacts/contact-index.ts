/*
 * Files contacts under the letters of an index and sorts, groups, ranks and searches them.
 * `contactInitialOf` is the base: the sort ranks by it, and the grouping relies on that sort to
 * bring equal initials together. Initials are kept per first character for the life of the module.
 */
import { matchesQuery } from '#shared/text/fold-text'

export interface Contact {
  readonly contactId: string
  readonly name: string
  readonly email?: string | null
  readonly phone?: string | null
  readonly notes?: string | null
  readonly photo?: string | null
  readonly noteCount?: number | null
}

const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']
/**
 * '#' stands last, so names without a letter sort after Z.
 */
const CONTACT_ALPHABET = [...LETTERS, '#']

/** The first character under each pinyin initial. No syllable starts with I, U or V. */
const PINYIN_BOUNDARIES = Object.entries({
  ...{ A: '吖', B: '八', C: '嚓', D: '咑', E: '妸', F: '发', G: '旮', H: '哈', J: '丌', K: '咔', L: '垃', M: '呣' },
  ...{ N: '拏', O: '喔', P: '妑', Q: '七', R: '呥', S: '仨', T: '他', W: '屲', X: '夕', Y: '丫', Z: '帀' },
})
const LAST_PINYIN_CHARACTER = '咗'

/** Characters that are read differently as a surname. */
const SURNAME_INITIALS: Readonly<Record<string, string>> = {
  ...{ 曾: 'Z', 单: 'S', 單: 'S', 仇: 'Q', 解: 'X', 查: 'Z', 翟: 'Z', 区: 'O' },
  ...{ 區: 'O', 覃: 'Q', 秘: 'B', 召: 'S', 种: 'C', 種: 'C', 繁: 'P' },
}

// English has no tailoring, so this is the root order whatever the system's language.
const latin = new Intl.Collator('en', { sensitivity: 'base' })
const pinyin = new Intl.Collator('zh-u-co-pinyin', { sensitivity: 'base' })

/** Sorting asks for the same characters again and again, and each answer takes many comparisons. */
const knownInitials = new Map<string, string>()

/** The letter of the alphabet index that a name files under. */
export function contactInitialOf(name: string): string {
  // Destructuring a string goes by code point, so an emoji stays whole. A blank name gives '',
  // which ends up under '#'.
  const [first = ''] = name.trim()
  const initial = knownInitials.get(first) ?? findInitial(first)
  knownInitials.set(first, initial)
  return initial
}

function findInitial(first: string): string {
  // Takes the last letter that does not sort after the character. Accents and case are ignored, so
  // 'É' equals E and files there.
  if (/\p{Script=Latin}/u.test(first)) return LETTERS.findLast((letter) => latin.compare(letter, first) <= 0) ?? '#'
  // This test comes before the surname table, so a character beyond the last pinyin one gets '#'
  // without a lookup.
  if (!/\p{Script=Han}/u.test(first) || pinyin.compare(first, LAST_PINYIN_CHARACTER) > 0) return '#'
  return (
    SURNAME_INITIALS[first] ?? PINYIN_BOUNDARIES.findLast(([, start]) => pinyin.compare(start, first) <= 0)?.[0] ?? '#'
  )
}

export function compareContacts(one: Contact, other: Contact): number {
  const rank = ({ name }: Contact) => CONTACT_ALPHABET.indexOf(contactInitialOf(name))
  // Names that differ only in case or accents compare as equal, and the id then keeps their order
  // stable.
  return rank(one) - rank(other) || pinyin.compare(one.name, other.name) || one.contactId.localeCompare(other.contactId)
}

export function compareContactsByFrequency(one: Contact, other: Contact): number {
  return (other.noteCount ?? 0) - (one.noteCount ?? 0) || compareContacts(one, other)
}

/**
 * `filter` returns a new array, so sorting in place leaves the caller's list alone. Contacts
 * without notes are dropped, so fewer than `limit` may come back.
 */
export function frequentContacts<Item extends Contact>(contacts: readonly Item[], limit = 6): Item[] {
  return contacts
    .filter(({ noteCount }) => (noteCount ?? 0) > 0)
    .sort(compareContactsByFrequency)
    .slice(0, limit)
}

export function groupContactsByInitial<Item extends Contact>(contacts: readonly Item[]) {
  const groups: { initial: string; contacts: Item[] }[] = []
  for (const contact of contacts.toSorted(compareContacts)) {
    const initial = contactInitialOf(contact.name)
    const last = groups.at(-1)
    // Looking at the last group is enough because the list is sorted by initial first.
    if (last?.initial === initial) last.contacts.push(contact)
    else groups.push({ initial, contacts: [contact] })
  }
  return groups
}

/**
 * `||` lets a blank email or phone fall through to the next field. Line breaks in notes become
 * single spaces.
 */
export function contactSecondaryLine({ email, phone, notes }: Contact): string {
  return email?.trim() || phone?.trim() || notes?.trim().replace(/\s+/g, ' ') || ''
}

export function matchesContactSearch({ name, email, phone, notes }: Contact, query: string): boolean {
  // `join` turns null and undefined into empty text, so missing fields need no check.
  return matchesQuery([name, email, phone, notes].join(' '), query)
}
