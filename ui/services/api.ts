import { accounts } from '../accounts/accounts';
import { errorForLog } from '../accounts/auth-errors';
import { API_URL } from '../config/build-settings';

interface ApiOptions extends RequestInit {
  headers?: Record<string, string>;
  /** Sends the signed-in user's token, and nothing at all when nobody is signed in. On unless switched off. */
  requireAuth?: boolean;
}

export class AuthenticationRequiredError extends Error {
  override readonly name = 'AuthenticationRequiredError';

  constructor() {
    super('Authentication required. Please log in to access this resource.');
  }
}

/** The cloud does not accept the user's token. */
export class AuthenticationFailedError extends Error {
  override readonly name = 'AuthenticationFailedError';

  constructor() {
    super('Authentication failed. Please log in again.');
  }
}

/** Sends a request to the cloud and hands back its answer, of whatever status but 401, for the caller to judge. */
export async function apiFetch(target: string, options: ApiOptions = {}): Promise<Response> {
  const { headers, requireAuth = true, ...request } = options;
  const url = target.startsWith('http') ? target : API_URL + target;
  const hasJsonBody = request.body && !(request.body instanceof FormData);

  const response = await fetch(url, {
    ...request,
    headers: {
      ...(hasJsonBody && { 'Content-Type': 'application/json' }),
      ...headers,
      ...(requireAuth && (await authorization(url))),
    },
  });
  if (response.status === 401) throw new AuthenticationFailedError();
  return response;
}

export function apiGet(target: string, options?: ApiOptions): Promise<Response> {
  return apiFetch(target, { ...options, method: 'GET' });
}

export function apiPost(target: string, body?: unknown, options?: ApiOptions): Promise<Response> {
  return apiFetch(target, { ...options, method: 'POST', body: body ? JSON.stringify(body) : undefined });
}

export function apiPatch(target: string, body?: unknown, options?: ApiOptions): Promise<Response> {
  return apiFetch(target, { ...options, method: 'PATCH', body: body ? JSON.stringify(body) : undefined });
}

export function apiDelete(target: string, options?: ApiOptions): Promise<Response> {
  return apiFetch(target, { ...options, method: 'DELETE' });
}

export async function getAuthToken(): Promise<string | null> {
  try {
    const token = await (await accounts).idToken();
    if (!token) console.warn('No authenticated user found');
    return token;
  } catch (error) {
    console.error('Error getting Firebase auth token:', errorForLog(error));
    return null;
  }
}

/** The token is for the cloud alone: no other origin ever sees it. */
async function authorization(url: string): Promise<Record<string, string>> {
  const token = await getAuthToken();
  if (!token) throw new AuthenticationRequiredError();
  return new URL(url).origin === new URL(API_URL).origin ? { Authorization: `Bearer ${token}` } : {};
}
