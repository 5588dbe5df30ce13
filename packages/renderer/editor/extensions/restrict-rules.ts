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

/** Whether the match stands in code that is still being typed, as in "`cp __init__.py" before the second backtick. */
export function isInOpenCode({ input = '', index = 0 }: ExtendedRegExpMatchArray): boolean {
  return /(?:^|[\s([{"'])`[^`\s][^`]*$/.test(input.slice(0, index + 1))
}
