/*
 * Answers profile and support requests from a map in memory, which starts empty with each call.
 */
import { Refused, type Routes, signedIn } from './routes';

/** Keeps the users' profiles, and takes reports of crashes. */
export function accountRoutes(): Routes {
  const profiles = new Map<string, object>();
  return {
    'GET /users/profile': (request) => {
      const profile = profiles.get(signedIn(request));
      if (!profile) throw new Refused(404);
      return profile;
    },
    'POST /users/profile': (request) => {
      // Laid over the earlier profile, so that fields missing from a request keep their values.
      const profile = { ...profiles.get(signedIn(request)), ...request.body };
      profiles.set(signedIn(request), profile);
      return profile;
    },
    'POST /support/crash-reports': () => null,
    'POST /support/diagnostics': () => null,
  };
}
