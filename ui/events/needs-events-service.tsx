import type { ReactNode } from 'react';
import { hasHostedCloud } from '../config/build-settings';
import { NeedsCloud } from '../kit/answers/needs-cloud';
import { PageHeader } from '../kit/page/page-header';
import { useText } from '../locales/use-text';
import { useHasEventsService } from './use-brivora';

/** Shows a page of events where this copy of the application knows the service that has them, and else what is missing. */
export function NeedsEventsService({ children }: { children: ReactNode }) {
  const text = useText();
  const isThere = useHasEventsService();
  if (isThere === undefined) return null;
  if (isThere) return children;
  return (
    <>
      <PageHeader description={text('events.description')} />
      <NeedsCloud
        needs={text('events.needs-cloud')}
        reason={hasHostedCloud ? text('events.needs-address') : undefined}
      />
    </>
  );
}
