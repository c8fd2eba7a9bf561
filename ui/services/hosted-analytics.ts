/*
 * Binds the Firebase Analytics functions to the one instance of the hosted app, so that callers of
 * the returned `AnalyticsService` never pass it themselves.
 */
import { getAnalytics, logEvent, setUserId, setUserProperties } from 'firebase/analytics';
import type { AnalyticsService } from './analytics';
import { hostedApp } from './hosted-app';

export function connectAnalytics(): AnalyticsService {
  const service = getAnalytics(hostedApp);
  return {
    logEvent: (name, parameters) => logEvent(service, name, parameters),
    setUserId: (id) => setUserId(service, id),
    setUserProperties: (properties) => setUserProperties(service, properties),
  };
}
