import { type ExtendedRegExpMatchArray, InputRule } from '@tiptap/core'

/** Applies the rules only to what passes the test. Any other text stays as it was typed. */
export function restrictRules(
  rules: InputRule[] = [],
  isMeant: (match: ExtendedRegExpMatchArray, props: Parameters<InputRule['handler']>[0]) => boolean,
): InputRule[] {
  return rules.map(
    ({ find, handler }) =>
      new InputRule({ find, handler: (props) => (isMeant(props.match, props) ? handler(props) : null) }),
  )
}

/**
 * The framework's rules take Enter for a space, but a mark that is alone in its line is text. So is one with a formatting of
 * its own, as in "**1.** First".
 */
export const atSpace = (rules?: InputRule[]) =>
  restrictRules(rules, ([typed], { state, range: { from, to } }) => {
    const isPlain = (state.doc.nodeAt(from)?.nodeSize ?? 0) >= to - from
    return isPlain && !typed.endsWith('\n')
  })

/** Whether the match stands in code that is still being typed, as in "`cp __init__.py" before the second backtick. */
export function isInOpenCode({ input = '', index = 0 }: ExtendedRegExpMatchArray): boolean {
  return /(?:^|[\s([{"'])`[^`\s][^`]*$/.test(input.slice(0, index + 1))
}
