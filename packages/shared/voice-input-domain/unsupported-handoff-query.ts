function quoteLine(line: string): string {
  return line === '' ? '>' : `> ${line}`
}

/** The question for the main chat, when the assistant was asked where it cannot deliver. */
export function formatUnsupportedHandoffQuery(instruction: string, selectedText?: string | null): string {
  const question = instruction.trim()
  if (!selectedText?.trim()) return question
  const quote = selectedText
    .split(/\r\n|\n|\r/)
    .map(quoteLine)
    .join('\n')
  return question === '' ? quote : `${quote}\n\n${question}`
}
