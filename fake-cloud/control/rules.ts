import type { ControlEffect, ControlRule } from '#shared/backend-api/control'

interface Occasion {
  readonly account: string | null
  readonly method: string
  readonly path: string
  /** Absent before the body is read: rules that match on the body then wait. */
  readonly body?: string
}

export type Rules = ReturnType<typeof createRules>

/** Faults that tests inject into calls and socket messages. */
export function createRules() {
  let rules: ControlRule[] = []

  function matches(rule: ControlRule, { account, method, path, body }: Occasion): boolean {
    return (
      (rule.account === undefined || rule.account === account) &&
      (rule.method === undefined || rule.method === method) &&
      (rule.bodyIncludes === undefined ? body === undefined : (body?.includes(rule.bodyIncludes) ?? false)) &&
      matchesPath(rule.path, path)
    )
  }

  /** The effect of the oldest rule that applies; a rule that only skips lets others apply. */
  function take(occasion: Occasion): ControlEffect | undefined {
    for (const rule of rules.filter((candidate) => matches(candidate, occasion))) {
      if (rule.skip > 0) {
        rule.skip -= 1
        continue
      }
      if (rule.times === 1) rules = rules.filter((other) => other !== rule)
      else if (rule.times > 1) rule.times -= 1
      return rule
    }
    return undefined
  }

  return {
    add: (rule: ControlRule) => rules.push({ ...rule }),
    take,
    reset: (account: string | undefined) => {
      rules = account === undefined ? [] : rules.filter((rule) => rule.account !== account)
    },
  }
}

function matchesPath(pattern: string, path: string): boolean {
  const expected = pattern.split('/')
  const actual = path.split('/')
  return expected.length === actual.length && expected.every((part, index) => part === '*' || part === actual[index])
}
