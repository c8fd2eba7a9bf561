import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { PanelFrame } from '../side-panel/panel-frame';
import { type AuthoredPool, useWizardStore } from './open-wizard';

interface WizardFrameProps {
  pool: AuthoredPool;
  heading: string;
  /** What a screen reader calls it, if not by its heading. */
  label?: string;
  testId: string;
  footer: ReactNode;
  children: ReactNode;
}

/** Stands beside the site of a pool that the application is taught to search. */
export function WizardFrame({ pool, heading, label = heading, children, ...frame }: WizardFrameProps) {
  const { closeWizard } = useWizardStore.getState();
  return (
    <PanelFrame ignoresEscape label={label} onClose={() => void closeWizard()} {...frame}>
      <div>
        <Typography variant="overline" component="p">
          {heading}
        </Typography>
        <Typography variant="h3" component="h1">
          {pool.displayName}
        </Typography>
      </div>
      {children}
    </PanelFrame>
  );
}
