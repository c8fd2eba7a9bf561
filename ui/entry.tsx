/*
 * Starts the window: validateEnvConfig runs first, then development builds load the authoring
 * tools, and only after that is the app rendered.
 */
import '@fontsource-variable/inter/wght.css';
import { createRoot } from 'react-dom/client';
import { App } from './app';
import { AppConfigProvider } from './config/app-config';
import { validateEnvConfig } from './config/build-settings';

validateEnvConfig();

if (import.meta.env.DEV) {
  const { offerAuthoring } = await import('./dj-pools/authoring/tools');
  offerAuthoring();
}

createRoot(document.getElementById('root') as HTMLElement).render(
  <AppConfigProvider>
    <App />
  </AppConfigProvider>,
);
