import { Component, type ErrorInfo, type ReactNode } from 'react'
import type { CrashReportClient } from '../foundation/cloud/reporting/CrashReportClient'
import { getErrorFromUnknown } from '../foundation/tasks/errors'

interface ErrorBoundaryProps {
  name: string
  client: CrashReportClient | undefined
  children: ReactNode
}

/** Reports a failure of drawing with the views that it happened in. Without a client it does nothing. */
export const ErrorBoundary = (props: ErrorBoundaryProps) =>
  props.client ? <Guard {...props} /> : props.children

class Guard extends Component<ErrorBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError = () => ({ hasFailed: true })

  override componentDidCatch(failure: unknown, { componentStack }: ErrorInfo) {
    const { client, name } = this.props
    void client?.send(getErrorFromUnknown(failure), { boundary: name, componentStack: componentStack ?? '' })
    // Caught and left at that, the user would face an empty window without a word.
    reportError(failure)
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children
  }
}
