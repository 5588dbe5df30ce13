import type { z } from 'zod'
import type { ApiSchemaError } from './request-errors'

const MAX_ISSUES = 10

export interface SchemaIssueSummary {
  readonly path: string
  readonly code: string
  readonly expected?: string
  readonly actualType: string
}

/** Describes where a reply differs from its schema, without any of its values. */
export function summarizeSchemaIssues({ issues, body }: ApiSchemaError): SchemaIssueSummary[] {
  const summaries = flatten(issues).map(({ path, issue }) => ({
    path: path.map(String).join('.') || '(root)',
    code: issue.code,
    ...(issue.code === 'invalid_type' && { expected: issue.expected }),
    actualType: typeAt(body, path),
  }))
  const unique = new Map(summaries.map((summary) => [Object.values(summary).join('|'), summary]))
  return [...unique.values()].slice(0, MAX_ISSUES)
}

interface LocatedIssue {
  readonly path: readonly PropertyKey[]
  readonly issue: z.core.$ZodIssue
}

function flatten(issues: readonly z.core.$ZodIssue[], base: readonly PropertyKey[] = []): LocatedIssue[] {
  return issues.flatMap((issue) => {
    const path = [...base, ...issue.path]
    const nested = issue.code === 'invalid_union' ? issue.errors.flatMap((option) => flatten(option, path)) : []
    return [{ path, issue }, ...nested]
  })
}

function typeAt(body: unknown, path: readonly PropertyKey[]): string {
  const value = path.reduce((at, key) => (at as Record<PropertyKey, unknown> | null | undefined)?.[key], body)
  if (value === null) return 'null'
  return Array.isArray(value) ? 'array' : typeof value
}
