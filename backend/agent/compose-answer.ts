const RULES: { readonly asks: RegExp; readonly answer: (text: string, instruction: string) => string | null }[] = [
  { asks: /\b(?:upper[- ]?case|capitals?|capitali[sz]e)\b/i, answer: (text) => text.toUpperCase() },
  { asks: /\blower[- ]?case\b/i, answer: (text) => text.toLowerCase() },
  { asks: /\b(?:short(?:en|er)?|summari[sz]e|summary|brief)\b/i, answer: firstSentence },
  { asks: /\b(?:list|bullets?|bullet points)\b/i, answer: toBullets },
  { asks: /\btranslate\b/i, answer: translate },
]

const DICTIONARY: Record<string, Record<string, string>> = {
  german: { good: 'guten', morning: 'Morgen', hello: 'hallo', world: 'Welt', thank: 'danke', you: 'dir', and: 'und' },
  french: { good: 'bon', morning: 'matin', hello: 'bonjour', world: 'monde', thank: 'merci', you: 'toi', and: 'et' },
  spanish: { good: 'buen', morning: 'día', hello: 'hola', world: 'mundo', thank: 'gracias', you: 'ti', and: 'y' },
}

/** What plain rules make of the selected text; null when the instruction is beyond them. */
export function composeAnswer(instruction: string, selectedText: string): string | null {
  if (selectedText.trim() === '') return null
  return RULES.find(({ asks }) => asks.test(instruction))?.answer(selectedText, instruction) ?? null
}

function firstSentence(text: string): string {
  return /^[\s\S]*?[.!?。！？](?=\s|$)/.exec(text.trim())?.[0] ?? text.trim()
}

function toBullets(text: string): string {
  return text
    .split(/(?<=[.!?])\s+|\n+/)
    .filter((line) => line.trim() !== '')
    .map((line) => `- ${line.trim()}`)
    .join('\n')
}

/** Word by word, for the few words that it knows. */
function translate(text: string, instruction: string): string | null {
  const language = Object.keys(DICTIONARY).find((name) => instruction.toLowerCase().includes(name))
  if (language === undefined) return null
  return text.replace(/[a-z]+/gi, (word) => {
    const translated = DICTIONARY[language]?.[word.toLowerCase()]
    if (translated === undefined) return word
    return /^[A-Z]/.test(word) ? translated.charAt(0).toUpperCase() + translated.slice(1) : translated
  })
}
