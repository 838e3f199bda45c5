/*
 * Catches errors thrown while rendering its children and shows a message with a retry button in
 * their place. A function component reads the router location and hands it to a class, as React
 * offers error boundaries only as classes and hooks only in functions.
 */
import { TriangleAlert } from 'lucide-react'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { Button } from './ui/Button'
import { EmptyState } from './ui/EmptyState'

interface ErrorBoundaryProps {
  /** Names the failing part in the log. */
  name: string
  /** Wraps the message in the layout that the failed part would have rendered. */
  frame?: (message: ReactNode) => ReactNode
  children: ReactNode
}

/**
 * Keeps a render error from unmounting the whole window, including the recording session. Every navigation retries the
 * children.
 */
export function ErrorBoundary(props: ErrorBoundaryProps) {
  return <Catcher {...props} location={useLocation()} />
}

class Catcher extends Component<ErrorBoundaryProps & { location: object }, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError = () => ({ hasFailed: true })

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error(`The ${this.props.name} could not be shown:`, error, componentStack)
  }

  override componentDidUpdate(before: this['props'], { hasFailed }: this['state']) {
    // `hasFailed` is the state before this update. When a navigation itself leads to a failing
    // page it is still false, so the message stays instead of being retried in an endless loop;
    // the next navigation finds it true and retries. Locations are compared by identity, so
    // navigating to the same path counts too.
    if (hasFailed && before.location !== this.props.location) this.retry()
  }

  /**
   * An arrow function, so that `this` holds when Failure calls it as onRetry.
   */
  retry = () => this.setState({ hasFailed: false })

  override render() {
    const { children, frame = (message) => message } = this.props
    return this.state.hasFailed ? frame(<Failure onRetry={this.retry} />) : children
  }
}

function Failure({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation('common')
  const navigate = useNavigate()
  // Going home is a navigation, which makes Catcher retry. On the home page itself the plain retry
  // button is enough.
  const isHome = useLocation().pathname === '/'
  return (
    <EmptyState
      role="alert"
      icon={TriangleAlert}
      title={t('failure.title')}
      description={t('failure.description')}
      className="h-full justify-center"
    >
      <Button size="sm" onClick={onRetry}>
        {t('retry')}
      </Button>
      {!isHome && (
        <Button variant="outline" size="sm" onClick={() => navigate('/')}>
          {t('failure.home')}
        </Button>
      )}
    </EmptyState>
  )
}
