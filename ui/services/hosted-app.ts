import { initializeApp } from 'firebase/app';
import { hostedSettings } from './hosted-settings';

/** Only loaded by a copy that has the settings. */
export const hostedApp = initializeApp(hostedSettings ?? {});
