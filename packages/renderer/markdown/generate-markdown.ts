/** Text for benchmarks: mostly prose, with a list, a quote and a code block in every section. */
export function generateMarkdown(length: number): string {
  const prose = 'The mill ran on the ebb only. Water came in by itself and was locked behind the gates twice a day.'
  const sections: string[] = []
  for (let size = 0; size < length; size += (sections.at(-1)?.length ?? 0) + 2) {
    const number = sections.length + 1
    const blocks = [
      `## Section ${number}`,
      `${prose} **Somebody** decided *when* to let it go, says [the register](https://example.com/${number}). #mill`,
      `${prose} ${prose} ${prose}`,
      `- ${prose}\n- The wheel turns for \`${number} h\`\n  - early, without traffic`,
      `> ${prose}`,
      `${prose} 潮水磨坊只在退潮时运转。${prose}`,
      `\`\`\`js\nconst gate = open(${number}, 'north') // at high water\n\`\`\``,
    ]
    sections.push(blocks.join('\n\n'))
  }
  return sections.join('\n\n')
}
