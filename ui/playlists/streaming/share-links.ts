import { RESOURCE_KINDS } from '../../kit/fields/drop-zone';
import { STREAMING_SOURCES, type StreamingSource } from '../sources';

type ResourceKind = (typeof RESOURCE_KINDS)[number];

/** What a link to a streaming service leads to. */
export interface ShareLink {
  resourceType: ResourceKind;
  playlistId: string;
}

/** Why a text has no such link: its link is short, of another service, or leads to something else, such as a podcast. */
export type LinkProblem = 'short' | 'elsewhere' | { otherService: string } | undefined;

interface LinkForm {
  /** With all hosts below it. */
  host: string;
  /** These lead on to the long link, which only a browser finds out. */
  shortHosts: string[];
  /** What stands before the kind in the links that the field suggests. */
  start: string;
  read(steps: string[], query: URLSearchParams): ShareLink | undefined;
}

const FORMS: Record<StreamingSource['id'], LinkForm> = {
  spotify: {
    host: 'spotify.com',
    shortHosts: ['spotify.link', 'spotify.app.link', 'link.tospotify.com'],
    start: 'https://open.spotify.com/',
    read: (steps) => readPlainPath(steps, /^[a-z\d]+/i),
  },
  apple_music: {
    host: 'music.apple.com',
    shortHosts: ['apple.co'],
    start: 'https://music.apple.com/us/',
    read: readApplePath,
  },
  tidal: {
    host: 'tidal.com',
    shortHosts: ['tidal.link'],
    start: 'https://tidal.com/',
    read: (steps) => readPlainPath(steps, /^[a-z\d-]+/i),
  },
};

/** The beginnings of a service's links, one for each kind. */
export const linkBeginnings = ({ id }: StreamingSource): { start: string; kind: ResourceKind }[] =>
  RESOURCE_KINDS.map((kind) => ({ start: FORMS[id].start, kind }));

/** Finds the link of a service in a text, such as the one that an app shares, or says what is wrong. */
export function readShareLink(text: string, source: StreamingSource): ShareLink | LinkProblem {
  const addresses = findAddresses(text);
  const { host, shortHosts, read } = FORMS[source.id];
  const own = addresses.filter((address) => isWithin(address, host));
  for (const { pathname, searchParams } of own) {
    const link = read(pathname.split('/').filter(Boolean), searchParams);
    if (link) return link;
  }
  if (own.length > 0) return 'elsewhere';
  if (addresses.some((address) => isWithin(address, ...shortHosts))) return 'short';
  const other = STREAMING_SOURCES.find(({ id }) =>
    addresses.some((address) => isWithin(address, FORMS[id].host, ...FORMS[id].shortHosts)),
  );
  return other && { otherService: other.name };
}

export const isShareLink = (reading: ShareLink | LinkProblem): reading is ShareLink =>
  typeof reading === 'object' && 'playlistId' in reading;

function findAddresses(text: string): URL[] {
  // Spotify's own programs copy "spotify:playlist:37i9…" as well.
  const uri = /^\s*spotify:([\w:]+)/.exec(text)?.[1];
  if (uri) return [new URL(uri.replaceAll(':', '/'), FORMS.spotify.start)];
  return [...text.matchAll(/(?:[a-z\d-]+\.)+[a-z]{2,}\/[^\s"'<>]*/gi)].flatMap(([address]) => {
    const url = `https://${address}`;
    return URL.canParse(url) ? new URL(url) : [];
  });
}

const isWithin = ({ hostname }: URL, ...hosts: string[]): boolean =>
  hosts.some((host) => hostname === host || hostname.endsWith(`.${host}`));

const isKind = (step: string | undefined): step is ResourceKind => RESOURCE_KINDS.includes(step as ResourceKind);

/** ".../album/12/track/34": the last kind counts, and the id follows it. A language or "browse" can stand before. */
function readPlainPath(steps: string[], id: RegExp): ShareLink | undefined {
  const place = steps.findLastIndex(isKind);
  const resourceType = steps[place];
  const playlistId = id.exec(steps[place + 1] ?? '')?.[0];
  return isKind(resourceType) && playlistId ? { resourceType, playlistId } : undefined;
}

/** "/us/album/the-name/12?i=34": country and name can be missing, and `i` is a song of the album. */
function readApplePath(allSteps: string[], query: URLSearchParams): ShareLink | undefined {
  const steps = allSteps.map((step) => (step === 'song' ? 'track' : step));
  const place = steps.findIndex(isKind);
  const resourceType = steps[place];
  const [first = '', second] = steps.slice(place + 1);
  // Without a name before it, only what can be no name is an id.
  const playlistId = /^[\w.-]*\w/.exec(second ?? (/^\d+$|^\w+\./.test(first) ? first : ''))?.[0];
  if (!isKind(resourceType) || !playlistId) return undefined;
  const song = resourceType === 'album' && /^\d+/.exec(query.get('i') ?? '')?.[0];
  return song ? { resourceType: 'track', playlistId: song } : { resourceType, playlistId };
}
