/*
 * Reports usage events and facts about the user to a hosted service. Events go through logEvent,
 * facts through the user property methods, and both end in #send, which drops them while no
 * service is connected. initialize connects the service and then sends the identity of a user who
 * was set earlier. withUsageEvents adds a method for each row of USAGE_EVENTS, and the shared
 * instance connects itself when the settings hold a measurementId.
 */
import { askMain } from '../kit/ask-main';
import { hostedSettings } from './hosted-settings';
import { USAGE_EVENTS } from './usage-events';

/** The hosted service that counts usage. A build without its settings has none, and events go nowhere. */
export interface AnalyticsService {
  logEvent(name: string, parameters?: Record<string, unknown>): void;
  setUserId(id: string): void;
  setUserProperties(properties: Record<string, string>): void;
}

/** What the service is told about who is signed in. */
interface AnalyticsUser {
  id: string;
  djTypes?: string[];
  createdAt?: string;
}

interface SystemInfo {
  platform: string;
  arch: string;
  version: string;
}

/**
 * Both keys outlive a restart. Renaming one would start its record afresh for existing users.
 */
const LAST_VISIT_KEY = 'harbenlow_last_visit';
const SESSION_COUNT_KEY = 'harbenlow_session_count';
const DAY_MS = 86_400_000;
const LIBRARY_COUNT_THROTTLE_MS = 300_000;

const LIBRARY_SIZES = [
  { below: 5_000, name: 'xsmall' },
  { below: 15_000, name: 'small' },
  { below: 40_000, name: 'medium' },
  { below: 80_000, name: 'large' },
  { below: 120_000, name: 'xlarge' },
];

/** Reports what the user does. It never disturbs: what cannot be sent is dropped. */
export class Analytics {
  /**
   * Undefined until connect succeeds. Nothing is queued, so events before that are lost.
   */
  #service: AnalyticsService | undefined;
  #initialized = false;
  #systemInfo: SystemInfo | undefined;
  /**
   * Kept even while there is no service, so that initialize can send it later.
   */
  #user: AnalyticsUser | null = null;
  /**
   * 0 lets the first count through, whatever the time.
   */
  #lastLibraryCountUpdate = 0;

  async initialize(connect: () => Promise<AnalyticsService>): Promise<void> {
    // Set only at the end of a successful run, so a failed one can be repeated.
    if (this.#initialized) return;
    try {
      this.#service = await connect();
      // Comes before the identity, which includes the version and platform. Without the bridge
      // these properties are left out.
      if (globalThis.RendererBridge) this.#systemInfo = await fetchSystemInfo();
      if (this.#user) this.#setUserIdentity(this.#user);
      this.#initialized = true;
    } catch (error) {
      console.error('[Analytics] Failed to initialize Firebase Analytics:', error);
    }
  }

  /** Who is signed in from now on, or nobody. */
  setUser(user: AnalyticsUser | null): void {
    // Compares ids only: a changed record of the same user is stored but not sent. Nobody after
    // nobody is no change either.
    const isOther = user?.id !== this.#user?.id;
    this.#user = user;
    if (!isOther) return;
    if (user) this.#setUserIdentity(user);
    else this.#send((service) => service.setUserId(''));
  }

  logEvent(name: string, parameters?: Record<string, unknown>): void {
    this.#send((service) => service.logEvent(name, parameters));
  }

  logSessionStart(): void {
    try {
      // A missing entry becomes '' and then NaN, which marks a first visit. It has to be read
      // before the new time is written below.
      const lastVisit = Number.parseInt(localStorage.getItem(LAST_VISIT_KEY) ?? '', 10);
      const sessions = Number.parseInt(localStorage.getItem(SESSION_COUNT_KEY) ?? '', 10);
      const now = Date.now();
      const session_count = Number.isNaN(sessions) ? 1 : sessions + 1;
      localStorage.setItem(LAST_VISIT_KEY, String(now));
      localStorage.setItem(SESSION_COUNT_KEY, String(session_count));
      // NaN survives the subtraction and the rounding, so a first visit sends no days at all.
      const days_since_last_visit = Math.floor((now - lastVisit) / DAY_MS);
      this.logEvent('session_start_custom', {
        session_count,
        ...(!Number.isNaN(days_since_last_visit) && { days_since_last_visit }),
      });
    } catch (error) {
      // Access to localStorage can throw where storage is blocked. The session start is then not
      // reported.
      console.warn('[Analytics] localStorage unavailable:', error);
    }
  }

  updateLibraryTrackCount(count: number): void {
    // Without a service it returns before noting the time, so the first count after connecting is
    // not held back.
    if (!this.#service || Date.now() - this.#lastLibraryCountUpdate < LIBRARY_COUNT_THROTTLE_MS) return;
    this.#lastLibraryCountUpdate = Date.now();
    this.#setUserProperties({
      library_track_count: String(count),
      library_size_bucket: getLibrarySizeBucket(count),
    });
  }

  updateUserCountry(country: string): void {
    if (country) this.#setUserProperties({ country });
  }

  updateDjTypes(djTypes: string[] = []): void {
    if (djTypes.length > 0) this.#setUserProperties({ dj_types: djTypes.join(',') });
  }

  #setUserIdentity({ id, djTypes, createdAt }: AnalyticsUser): void {
    // An empty id would tell the service that nobody is signed in, as setUser(null) does.
    if (!id) return;
    this.#send((service) => service.setUserId(id));
    const { platform, arch, version } = this.#systemInfo ?? {};
    // Spreading undefined, '' or 0 adds nothing, so only known facts are sent. The date loses its
    // time: "2024-05-01T10:00:00Z" gives "2024-05-01".
    this.#setUserProperties({
      ...(djTypes?.length && { dj_types: djTypes.join(',') }),
      ...(createdAt && { signup_date: createdAt.split('T')[0] || createdAt }),
      ...(version && { app_version: version }),
      ...(platform && { os_type: platform }),
      ...(arch && { os_arch: arch }),
    });
  }

  #setUserProperties(properties: Record<string, string>): void {
    this.#send((service) => service.setUserProperties(properties));
  }

  /**
   * The one way to the service. What a report throws is logged here and does not reach the caller.
   */
  #send(report: (service: AnalyticsService) => void): void {
    if (!this.#service) return;
    try {
      report(this.#service);
    } catch (error) {
      console.error('[Analytics] Failed to log event:', error);
    }
  }
}

type UsageEvents = typeof USAGE_EVENTS;
type UsageEventMethods = { [Method in keyof UsageEvents]: (...args: Parameters<UsageEvents[Method]>) => void };

/** Gives the analytics one method for each row of the table of usage events. */
export function withUsageEvents(analytics: Analytics): Analytics & UsageEventMethods {
  // A row is a function that turns the method's arguments into those of logEvent: the name and
  // perhaps parameters.
  const methods = Object.entries(USAGE_EVENTS).map(([method, event]) => [
    method,
    (...args: never[]) => analytics.logEvent(...(event as (...args: never[]) => [string])(...args)),
  ]);
  // Adds to the given instance instead of copying it, since a copy would lack the private fields.
  return Object.assign(analytics, Object.fromEntries(methods) as UsageEventMethods);
}

export const analytics = withUsageEvents(new Analytics());

if (hostedSettings?.measurementId) {
  // The module that connects is loaded only when it is needed.
  void analytics.initialize(async () => (await import('./hosted-analytics')).connectAnalytics());
}

/**
 * Takes the first limit above the count, so LIBRARY_SIZES must stay in ascending order. Limits are
 * exclusive: 4999 is "xsmall", 5000 is "small", and 120000 is past them all.
 */
export function getLibrarySizeBucket(count: number): string {
  return LIBRARY_SIZES.find(({ below }) => count < below)?.name ?? 'insane';
}

async function fetchSystemInfo(): Promise<SystemInfo> {
  const requests = (['system:platform', 'system:arch', 'app:version'] as const).map((channel) => askMain(channel));
  // One failed question gives "unknown" without losing the others. Answers keep the order of the
  // channels, on which the destructuring relies.
  const answers = await Promise.allSettled(requests);
  const [platform, arch, version] = answers.map((answer) =>
    answer.status === 'fulfilled' ? answer.value : 'unknown',
  ) as [string, string, string];
  return { platform, arch, version };
}
