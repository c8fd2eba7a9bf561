import Fade from '@mui/material/Fade';
import LinearProgress from '@mui/material/LinearProgress';
import { type ComponentType, useEffect, useState } from 'react';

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

/** A screen whose code is fetched when it is first shown. React's own `lazy` holds every such screen back for 300 ms. */
export function withPageLoader(load: () => Promise<{ default: ComponentType }>): ComponentType {
  let loaded: ComponentType | undefined;
  return () => {
    const [Screen, setScreen] = useState(() => loaded);
    const [failure, setFailure] = useState<Error>();
    useEffect(() => {
      if (loaded) return;
      const show = (module: { default: ComponentType }) => {
        loaded = module.default;
        setScreen(() => module.default);
      };
      load().then(show, setFailure);
    }, []);
    if (failure) throw failure;
    return Screen ? <Screen /> : <PageLoader />;
  };
}
