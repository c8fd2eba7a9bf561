import { logger } from '../logger';
import { buildUserAgent } from './identity';

const TIME_LIMIT_MS = 5000;

/** Where the maker's cloud takes reports. None when neither this run nor its build names a cloud. */
function getApiBaseUrl(): string | undefined {
  const url: string | undefined =
    process.env.APP_API_URL || import.meta.env.VITE_API_URL || import.meta.env.VITE_APP_API_URL;
  return url?.replace(/\/$/, '');
}

/** Posts a report. Done when it was taken, failed or took too long; it never fails itself and is not repeated. */
export async function postReport(path: '/support/diagnostics' | '/support/crash-reports', report: object) {
  const baseUrl = getApiBaseUrl();
  if (!baseUrl) return;
  try {
    const response = await fetch(`${baseUrl}${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'User-Agent': buildUserAgent() },
      body: JSON.stringify(report),
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    });
    await response.arrayBuffer();
  } catch (error) {
    const { name, message } = error as Error;
    const reason = name === 'TimeoutError' ? 'diagnostics POST timed out' : message;
    logger.warn('[crashReporting] Diagnostics POST failed:', reason);
  }
}
