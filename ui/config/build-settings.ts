import { pageAddress } from '../../bridge/page-address';
import { version } from '../../package.json';

export const APP_VERSION = version;

// Written out, since the build replaces exactly these words.
const env = import.meta.env;

/** A setting of the build, under the build tool's own prefix or a longer one that other tools leave alone. */
export function buildSetting(name: string): string | undefined {
  return env[`VITE_${name}`] || env[`VITE_APP_${name}`] || undefined;
}

export const SUPPORT_EMAIL = buildSetting('SUPPORT_EMAIL') ?? 'support@harbenlow.example';
/** The cloud's address without a slash at its end. A build that names none uses the cloud on this computer. */
export const API_URL = buildSetting('API_URL') ?? pageAddress('harbenlow://cloud');

/** The cloud on this computer keeps profiles, and knows nothing about music. */
export const hasHostedCloud = buildSetting('API_URL') !== undefined;

/** The maker's own places on the web. A build without their addresses shows no links to them. */
export const WEB_PRESENCE = {
  website: buildSetting('WEBSITE_URL'),
  terms: buildSetting('TERMS_URL'),
  privacy: buildSetting('PRIVACY_URL'),
  discord: buildSetting('DISCORD_URL'),
  instagram: buildSetting('INSTAGRAM_URL'),
  facebookPage: buildSetting('FACEBOOK_PAGE_URL'),
  facebookGroup: buildSetting('FACEBOOK_GROUP_URL'),
};

/** Tells of settings that are missing or wrong. Only a page outside the application refuses to start for them. */
export function validateEnvConfig(): void {
  const issues: { variable: string; error: string }[] = [];
  const supportEmail = buildSetting('SUPPORT_EMAIL');
  if (!supportEmail) {
    console.warn(
      `SUPPORT_EMAIL is not set, using "${SUPPORT_EMAIL}". Set VITE_SUPPORT_EMAIL or VITE_APP_SUPPORT_EMAIL to change it.`,
    );
  } else if (!supportEmail.includes('@')) {
    issues.push({ variable: 'SUPPORT_EMAIL', error: 'Invalid email format' });
  }
  if (!buildSetting('API_URL')) {
    console.warn(
      'API_URL is not set, using the cloud on this computer. Set VITE_API_URL or VITE_APP_API_URL to change it.',
    );
  }
  if (issues.length === 0) {
    console.log('✅ Environment configuration validated successfully');
    return;
  }

  const message = [
    'Configuration validation issues detected:',
    '',
    ...issues.map(({ variable, error }) => `⚠️  ${variable}: ${error}`),
    '',
    'For production deployment, please ensure all required environment variables are set.',
    'In development, the app will continue with fallback values where possible.',
  ].join('\n');
  if (!globalThis.RendererBridge) throw new Error(message);
  console.warn(message);
  console.warn('🔧 Development mode: Continuing with fallback configuration...');
}
