import type { PayloadAttachment } from '#shared/diagnostic-feedback/json-attachment'
import type { RecentFaultEntry } from '#shared/diagnostic-feedback/recent-fault-ring'

export interface DesktopReportOptions {
  /** The category of the report: a short word such as "ipc" or "recording-storage". */
  readonly kind: string
  /** Narrows the kind down, for example to an operation and its failure. */
  readonly key?: readonly string[]
  /** Reports with the same key are sent once; by default kind and key together. */
  readonly dedupKey?: string
  readonly tags?: Readonly<Record<string, string>>
  readonly extra?: Readonly<Record<string, unknown>>
  readonly attachment?: PayloadAttachment
}

export interface DesktopBreadcrumb {
  readonly category: string
  readonly message: string
  readonly level?: 'info' | 'warning' | 'error'
  readonly data?: unknown
}

export interface DesktopReporter {
  reportDesktopError(error: unknown, options: DesktopReportOptions): void
  reportDesktopWarning(message: string, options: DesktopReportOptions): void
  /** Adds a breadcrumb to the next report. */
  addDesktopBreadcrumb(breadcrumb: DesktopBreadcrumb): void
  /** Oldest first. */
  getRecentMainFaults(): RecentFaultEntry[]
}
