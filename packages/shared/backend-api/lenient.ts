import { z } from 'zod'

/** A field of a reply that reads as absent when it is missing, null or of another type. */
export function lenient<Schema extends z.ZodType>(schema: Schema) {
  return schema.optional().catch(undefined)
}

/** A list that drops malformed items, so that one of them does not cost the user the whole reply. */
export function lenientList<Item extends z.ZodType>(item: Item) {
  return lenient(z.array(lenient(item)).transform((items) => items.filter((entry) => entry !== undefined)))
}

/** Numbers read as their text. */
export const lenientText = lenient(z.union([z.string(), z.number().transform(String)]))
export const lenientNumber = lenient(z.number())
export const lenientFlag = lenient(z.boolean())
