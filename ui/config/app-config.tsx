/*
 * Supplies the application's settings, and the callbacks that change them, through a React
 * context. useAppConfigState lays three sources over one another: fixed defaults, the system's
 * colour scheme and language, and what the user chose, which is kept in local storage. A callback
 * writes to the chosen part, the memo builds a new object, and components that call useAppConfig
 * render again. AppConfigProvider has to stand above them.
 */
import { createContext, type ReactNode, useContext, useMemo, useSyncExternalStore } from 'react';
import { type Locale, systemLocale } from '../locales/locale';
import { useLocalStorage } from './use-local-storage';
import { withDefaults } from './with-defaults';

export type ThemeMode = 'light' | 'dark';
type ThemeDirection = 'ltr' | 'rtl';

const MenuOrientation = { VERTICAL: 'vertical', HORIZONTAL: 'horizontal' } as const;
type MenuOrientation = (typeof MenuOrientation)[keyof typeof MenuOrientation];

export interface AppConfig {
  container: boolean;
  i18n: Locale;
  mode: ThemeMode;
  /** "theme1" to "theme8"; any other name is the standard palette. */
  presetColor: string;
  fontFamily: string;
  themeDirection: ThemeDirection;
  /** The sidebar keeps the state the user gave it, however wide the window is. */
  miniDrawer: boolean;
  menuOrientation: MenuOrientation;
}

/**
 * mode and i18n are left out because useAppConfigState takes them from the system.
 */
const DEFAULTS: Omit<AppConfig, 'mode' | 'i18n'> = {
  container: false,
  presetColor: 'default',
  fontFamily: "'Inter Variable', 'Segoe UI', system-ui, sans-serif",
  themeDirection: 'ltr',
  miniDrawer: false,
  menuOrientation: MenuOrientation.VERTICAL,
};

const systemPrefersDark = window.matchMedia('(prefers-color-scheme: dark)');

/**
 * Defined outside the hook so that its identity stays the same: useSyncExternalStore subscribes
 * again whenever it gets a different function.
 */
function followSystemScheme(onChange: () => void) {
  systemPrefersDark.addEventListener('change', onChange);
  return () => systemPrefersDark.removeEventListener('change', onChange);
}

const systemMode = (): ThemeMode => (systemPrefersDark.matches ? 'dark' : 'light');

/**
 * A choice wins over the system: on a dark system, a stored { mode: 'light' } gives 'light', and
 * {} gives 'dark'.
 */
function useAppConfigState() {
  const mode = useSyncExternalStore(followSystemScheme, systemMode);
  const [chosen, setChosen] = useLocalStorage<Partial<AppConfig>>('harbenlow-app-config', {});

  // setChosen keeps its identity for the same key, so a new object comes from a changed mode or
  // choice and not from a mere render.
  return useMemo(() => {
    // Only what the user chose is stored: the rest goes on following the system.
    const change = (fields: Partial<AppConfig>) => setChosen((current) => ({ ...current, ...fields }));
    return {
      ...withDefaults<AppConfig>({ ...DEFAULTS, mode, i18n: systemLocale() }, chosen),
      onChangeContainer: (container: boolean) => change({ container }),
      onChangeLocalization: (i18n: Locale) => change({ i18n }),
      onChangeMode: (mode: ThemeMode) => change({ mode }),
      onChangePresetColor: (presetColor: string) => change({ presetColor }),
      onChangeDirection: (themeDirection: ThemeDirection) => change({ themeDirection }),
      onChangeMiniDrawer: (miniDrawer: boolean) => change({ miniDrawer }),
      // Sets both fields in one change, so they reach the storage in one write and no state with
      // just one of them appears.
      onChangeThemeLayout: (themeDirection: ThemeDirection, miniDrawer: boolean) =>
        change({ themeDirection, miniDrawer }),
      onChangeMenuOrientation: (menuOrientation: MenuOrientation) => change({ menuOrientation }),
      onChangeFontFamily: (fontFamily: string) => change({ fontFamily }),
    };
  }, [mode, chosen, setChosen]);
}

const AppConfigContext = createContext<ReturnType<typeof useAppConfigState> | undefined>(undefined);

export function AppConfigProvider({ children }: { children: ReactNode }) {
  return <AppConfigContext value={useAppConfigState()}>{children}</AppConfigContext>;
}

export function useAppConfig() {
  const config = useContext(AppConfigContext);
  if (!config) throw new Error('useAppConfig must be used within AppConfigProvider');
  return config;
}
