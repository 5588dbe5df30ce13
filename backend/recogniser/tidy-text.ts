import { Converter as createTraditionalizer } from 'opencc-js/cn2t'
import { Converter as createSimplifier } from 'opencc-js/t2cn'
import type { ChineseScript } from './model-languages'

/** How the model describes sounds: "[Music]", "(wind blowing)" or "*sighs*" by themselves, and "♪". */
const SOUNDS = /^\s*(?:\[[^\]]*\]|\([^)]*\)|\*[^*]*\*)\s*$|♪/gu

/** The model spells rare letters in bytes, and sometimes leaves one out. */
const BROKEN_LETTERS = /\uFFFD+/g

/** The model can get stuck, and then repeats a word or a few until it has to stop. */
const LOOP = /(.{1,40}?)\1{7,}/u

export const isStuck = (heard: string) => LOOP.test(heard)

/** Every character in Big5, the encoding of Traditional Chinese. It has none that only Simplified Chinese uses. */
function readTraditionalCharacters(): Set<string> {
  const bytes: number[] = []
  for (let lead = 0xa4; lead <= 0xf9; lead += 1) {
    for (let trail = 0x40; trail <= 0xfe; trail += 1) bytes.push(lead, trail)
  }
  return new Set(new TextDecoder('big5').decode(new Uint8Array(bytes)))
}

/** Leaves Traditional text alone: a family name such as 余 may also be the Simplified form of another character. */
function createHantWriter(): (text: string) => string {
  const characters = readTraditionalCharacters()
  const traditionalize = createTraditionalizer({ from: 'cn', to: 'tw' })
  const isTraditional = (text: string) => (text.match(/\p{sc=Han}/gu) ?? []).every((each) => characters.has(each))
  return (text) => (isTraditional(text) ? text : traditionalize(text))
}

const writers: Partial<Record<ChineseScript, (text: string) => string>> = {}

function toScript(text: string, script: ChineseScript): string {
  // Each reads its dictionary, so only the one that is needed is made.
  writers[script] ??= script === 'Hant' ? createHantWriter() : createSimplifier({ from: 't', to: 'cn' })
  return writers[script](text)
}

/** Chinese has marks as wide as its characters. The model often writes those of English. */
const NARROW_MARK = /(?<=\p{scx=Han})[,?!] ?|[,?!] ?(?=\p{scx=Han})/gu
/** From a mark of ASCII to its wide form. */
const TO_WIDE = 0xfee0

const widenMarks = (text: string) =>
  text.replace(NARROW_MARK, (mark) => String.fromCodePoint(mark.charCodeAt(0) + TO_WIDE))

/** The words alone, and Chinese in the script that was asked for. */
export function tidyText(heard: string, language: string | null, script: ChineseScript): string {
  const text = heard.replace(BROKEN_LETTERS, '').replace(LOOP, '$1').replace(SOUNDS, ' ').replace(/\s+/g, ' ').trim()
  if (!/[\p{L}\p{N}]/u.test(text)) return ''
  return language === 'zh' ? widenMarks(toScript(text, script)) : text
}
