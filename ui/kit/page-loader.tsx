import Fade from '@mui/material/Fade';
import LinearProgress from '@mui/material/LinearProgress';
import { type ComponentType, lazy, Suspense } from 'react';

/** Appears only when loading takes long enough to be noticed. */
function PageLoader() {
  return (
    <Fade in appear style={{ transitionDelay: '200ms' }}>
      <LinearProgress
        aria-hidden
        sx={{ position: 'fixed', top: 0, insetInline: 0, height: 3, borderRadius: 0, zIndex: 2001 }}
      />
    </Fade>
  );
}

/** A screen whose code is fetched when it is first shown. */
export function withPageLoader(load: () => Promise<{ default: ComponentType }>): ComponentType {
  const Screen = lazy(load);
  return () => (
    <Suspense fallback={<PageLoader />}>
      <Screen />
    </Suspense>
  );
}
