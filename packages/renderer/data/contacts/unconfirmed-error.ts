/** The backend's list does not show a change that was sent. */
export class ContactChangeUnconfirmedError extends Error {
  override readonly name = 'ContactChangeUnconfirmedError'
  /** What still has its old value, where that is known. */
  readonly fields: readonly string[]

  constructor(fields: readonly string[] = []) {
    super('Contact change could not be confirmed')
    this.fields = fields
  }
}
