/*
 * Catches errors thrown while its children render and shows the caller's fallback or a recovery
 * card instead. React calls `getDerivedStateFromError` to switch the state, `render` draws the
 * replacement, and `componentDidCatch` reports the error. Errors in event handlers and promises do
 * not arrive here by themselves; `withPageLoader` throws its load failure during render, where a
 * boundary can catch it.
 */
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import HomeRounded from '@mui/icons-material/HomeRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { MainCard } from '../cards/main-card';
import { PageMessage } from './page-message';

interface ErrorBoundaryProps {
  children: ReactNode;
  fallback?: ReactNode;
  onError?: (error: Error, info: ErrorInfo) => void;
}

/** Keeps the failure of one screen away from the frame around it. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { hasError: boolean }> {
  override state = { hasError: false };

  static getDerivedStateFromError() {
    return { hasError: true };
  }

  override componentDidCatch(error: Error, info: ErrorInfo) {
    console.error('ErrorBoundary caught an error:', error, info);
    // The stack starts with a line break, so entry 0 is empty and entry 1 is the innermost
    // component, such as "at Eras".
    const component = info.componentStack?.split('\n')[1]?.trim();
    analytics.logError('error_boundary', error.message, component || 'unknown');
    this.props.onError?.(error, info);
  }

  override render() {
    if (!this.state.hasError) return this.props.children;
    // `??` passes over a fallback of null too. Retry mounts the children afresh, without their old
    // state, and an error that recurs brings the card back. A fallback is given no means to retry.
    return this.props.fallback ?? <RecoveryCard onRetry={() => this.setState({ hasError: false })} />;
  }
}

/**
 * A function of its own because a class cannot call `useText`. Retry keeps the rest of the window
 * as it is, while the other two buttons load the page anew.
 */
function RecoveryCard({ onRetry }: { onRetry: () => void }) {
  const text = useText();
  return (
    <Stack sx={{ minHeight: '50vh', alignItems: 'center', justifyContent: 'center' }}>
      <MainCard sx={{ maxWidth: 500 }}>
        <PageMessage
          icon={<ErrorOutlineRounded color="error" />}
          title={text('error.title')}
          explanation={text('error.advice')}
        >
          <Button variant="contained" startIcon={<RefreshRounded />} onClick={onRetry}>
            {text('try-again')}
          </Button>
          <Button variant="outlined" onClick={() => window.location.reload()}>
            {text('refresh-page')}
          </Button>
          <Button variant="outlined" startIcon={<HomeRounded />} onClick={() => window.location.assign('/home')}>
            {text('go-home')}
          </Button>
        </PageMessage>
      </MainCard>
    </Stack>
  );
}
