import { isNotFound, isRedirect } from '@tanstack/react-router'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { reportRenderError } from '../telemetry/renderer-reporter'
import { isCodeLoadError } from './describe-error'
import { reloadPage } from './reload-page'

export interface ErrorFallbackProps {
  /** The id of the crash report, once it has been made. */
  readonly eventId: string | undefined
  resetError(): void
}

export interface ErrorBoundaryProps {
  readonly children: ReactNode
  /** The children get a new try when this changes. */
  readonly resetKey?: string
  /** Loads the children's code if it was missing, and returns whether it is there. Otherwise the page reloads. */
  loadAgain?(): Promise<boolean>
  fallback(props: ErrorFallbackProps): ReactNode
}

interface ErrorBoundaryState {
  readonly hasFailed: boolean
  readonly needsReload?: boolean
  readonly eventId?: string
}

/** Reports a failure to render its children, and shows the fallback in their place. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, ErrorBoundaryState> {
  override state: ErrorBoundaryState = { hasFailed: false }

  static getDerivedStateFromError(error: unknown): ErrorBoundaryState {
    // The router throws these on purpose and catches them further up.
    if (isNotFound(error) || isRedirect(error)) throw error
    return { hasFailed: true, needsReload: isCodeLoadError(error), eventId: undefined }
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    this.setState({ eventId: reportRenderError(error, info) })
  }

  override componentDidUpdate(previous: ErrorBoundaryProps, { hasFailed }: ErrorBoundaryState): void {
    // Code that is missing need not be missed by the next children.
    if (hasFailed && previous.resetKey !== this.props.resetKey) this.setState({ hasFailed: false })
  }

  private readonly resetError = async () => {
    const isLoaded = !this.state.needsReload || (await this.props.loadAgain?.())
    if (isLoaded) this.setState({ hasFailed: false })
    else void reloadPage()
  }

  override render(): ReactNode {
    const { hasFailed, eventId } = this.state
    return hasFailed ? this.props.fallback({ eventId, resetError: this.resetError }) : this.props.children
  }
}
