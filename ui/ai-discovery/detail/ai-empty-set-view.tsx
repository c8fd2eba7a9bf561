/*
 * Fills the page when there is no set to show, with a button that leads back to `/ai-agents`; what
 * the caller passes as children, such as a retry button, stands before it.
 */
import QueueMusicRounded from '@mui/icons-material/QueueMusicRounded';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { PageMessage } from '../../kit/answers/page-message';
import { useText } from '../../locales/use-text';

interface AIEmptySetViewProps {
  /**
   * Replaces the general hint, for instance when reading has failed.
   */
  message?: string;
  /** Further ways on. */
  children?: ReactNode;
}

export function AIEmptySetView({ message, children }: AIEmptySetViewProps) {
  const text = useText();
  return (
    <PageMessage
      icon={<QueueMusicRounded />}
      title={text('ai.empty')}
      heading="h1"
      explanation={message ?? text('ai.empty.hint')}
    >
      {children}
      <Button component={Link} to="/ai-agents" variant="contained">
        {text('ai.back')}
      </Button>
    </PageMessage>
  );
}
