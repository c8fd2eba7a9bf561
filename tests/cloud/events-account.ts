/*
 * Plays the cloud's part between the application and the events service: it hands out the sign-in
 * page, takes the code, and passes on tokens. Whether the user is connected is kept by the
 * service, while the token last handed out is kept here.
 */
import { CONNECT_CODE, type EventsService } from '../events-service';
import { Refused, type Routes, signedIn } from './routes';

/** Holds the user's connection to the events service. */
export function eventsAccountRoutes(service: EventsService): Routes {
  let token: string | undefined;
  return {
    'GET /brivora/auth/url': (request) => signedIn(request) && { url: service.signInPage },
    'GET /brivora/auth/status': (request) => signedIn(request) && { connected: service.isConnected },
    'POST /brivora/auth/verify-code': ({ body }) => {
      if (body.code !== CONNECT_CODE) throw new Refused(400, { message: 'This code is not known, or has expired.' });
      service.isConnected = true;
      return { connected: true };
    },
    'GET /brivora/auth/token': () => {
      if (!service.isConnected) throw new Refused(401);
      // The same token is given again until a refresh, even when the service no longer takes it.
      // Only the refresh below gets out of that.
      token ??= service.newToken();
      return { accessToken: token };
    },
    'POST /brivora/auth/refresh': () => {
      if (!service.isConnected) throw new Refused(401);
      token = service.newToken();
      return { accessToken: token };
    },
    'DELETE /brivora/auth/disconnect': () => {
      service.isConnected = false;
      token = undefined;
    },
  };
}
