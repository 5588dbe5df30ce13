/** An answer with a business code: HTTP 200, as the clients expect it. */
export class ApiRefusal extends Error {
  constructor(
    readonly code: number,
    desc?: string,
    readonly data?: unknown,
  ) {
    super(desc)
  }
}

/** An answer by HTTP status; its envelope repeats the status unless the details tell another code. */
export class HttpRefusal extends Error {
  constructor(
    readonly status: number,
    desc?: string,
    readonly details: Record<string, unknown> = {},
  ) {
    super(desc)
  }
}
