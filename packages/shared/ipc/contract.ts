import { z } from 'zod'

/** What a page may send on a request channel, and what it gets back. */
export interface RequestContract<Args extends z.ZodType = z.ZodType, Reply extends z.ZodType = z.ZodType> {
  readonly args: Args
  readonly reply: Reply
}

/** The arguments of a request break its contract. */
export class InvalidArgumentsError extends Error {
  override readonly name = 'InvalidArgumentsError'
}

/** Checks a value against a schema and describes every failure with the same text. */
export function refusing<Value>(schema: z.ZodType<Value>, error: string) {
  return z.custom<Value>((value) => schema.safeParse(value).success, error)
}

type ArgSchemas = readonly z.ZodType[]

/** Checks all arguments of a message at once; one too many fails like a wrong one. */
export function message<const Args extends ArgSchemas>(args: Args): z.ZodTuple<Args, null> {
  return z.tuple(args as never) as unknown as z.ZodTuple<Args, null>
}

/** Declares a request: a schema for each argument, and one for the data of the reply. */
export function request<const Args extends ArgSchemas, Reply extends z.ZodType>(contract: {
  args: Args
  reply: Reply
}): RequestContract<z.ZodTuple<Args, null>, Reply> {
  return { args: message(contract.args), reply: contract.reply }
}
