import { buildSetting } from '../config/build-settings';

const apiKey = buildSetting('FIREBASE_API_KEY');

/** Where the maker's hosted services live. A build without them keeps accounts and records on this computer. */
export const hostedSettings = apiKey
  ? {
      apiKey,
      authDomain: buildSetting('FIREBASE_AUTH_DOMAIN'),
      projectId: buildSetting('FIREBASE_PROJECT_ID'),
      storageBucket: buildSetting('FIREBASE_STORAGE_BUCKET'),
      messagingSenderId: buildSetting('FIREBASE_MESSAGING_SENDER_ID'),
      appId: buildSetting('FIREBASE_APP_ID'),
      measurementId: buildSetting('FIREBASE_MEASUREMENT_ID'),
    }
  : undefined;
