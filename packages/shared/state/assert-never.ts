/** Closes a switch over a union: a new member then fails the type check at every place that must answer it. */
export function assertNever(value: never): never {
  throw new Error(`Unexpected value: ${JSON.stringify(value)}`)
}
