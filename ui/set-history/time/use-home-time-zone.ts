import { useEffect } from 'react';
import { systemTimeZone, useUserPreferencesStore } from '../../config/user-preferences';

/** The zone in which times are shown that happened nowhere in particular. The first screen that needs it settles it. */
export function useHomeTimeZone(): string {
  const zone = useUserPreferencesStore(({ homeTimeZone }) => homeTimeZone);
  useEffect(() => void useUserPreferencesStore.getState().getHomeTimeZone(), []);
  return zone ?? systemTimeZone();
}
