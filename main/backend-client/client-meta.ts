/** What the backend is told about the running application. */
export interface ClientMeta {
  readonly appLocale: string
  readonly appVersion: string
  readonly osVersion: string
}
