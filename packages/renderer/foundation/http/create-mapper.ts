import type { z } from 'zod'
import { reportRendererError } from '../telemetry/renderer-reporter'
import { ApiSchemaError } from './request-errors'
import { summarizeSchemaIssues } from './schema-issues'

export interface MapperContext {
  /** Of the answer that is being mapped. */
  readonly requestId?: string
}

interface MapperOptions<Source, Target> {
  readonly name: string
  readonly target: z.ZodType<Target>
  /** One rule for each field of the result. */
  readonly fields: { readonly [Field in keyof Target]-?: (source: Source) => Target[Field] }
}

/** Maps a backend record field by field. A result that does not fit `target` is a reported `ApiSchemaError`. */
export function createMapper<Source, Target>({ name, target, fields }: MapperOptions<Source, Target>) {
  const rules = Object.entries<(source: Source) => unknown>(fields)

  return function map(source: Source, { requestId }: MapperContext = {}): Target {
    const mapped = Object.fromEntries(rules.map(([field, rule]) => [field, rule(source)]))
    const result = target.safeParse(mapped)
    if (result.success) return result.data
    const error = new ApiSchemaError(result.error.issues, mapped)
    reportRendererError(error, 'schema', {
      fingerprint: ['mapper', name],
      extra: { requestId, schemaDiff: summarizeSchemaIssues(error) },
    })
    throw error
  }
}
