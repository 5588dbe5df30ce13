/** Makes a switch over a union exhaustive: a new member then fails the type check wherever it is not handled. */
export function assertNever(value: never): never {
  throw new Error(`Unexpected value: ${JSON.stringify(value)}`)
}
