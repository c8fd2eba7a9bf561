import { toCamelotKey } from '../../../common/camelot';
import type { SerializedTrack } from '../../../common/library';

type Test = (track: SerializedTrack) => boolean;

const LOW_BITRATE = 192;

/** The filters that find what a track lacks or what is doubtful about it. */
const COUNTED_FILTERS = {
  missingBpm: ({ tags }) => !tags?.bpm,
  missingGenre: ({ tags }) => !tags?.genre?.length,
  missingKeys: ({ tags }) => !tags?.key,
  missingCues: ({ cueCount }) => !cueCount,
  missingCrates: ({ crateCount }) => !crateCount,
  missingRatings: ({ tags }) => !tags?.rating,
  invalidGenres: ({ tags }) => tags?.genre?.[0] !== undefined && !isGenre(tags.genre[0]),
  lowQuality: ({ filePath, tags }) => {
    const bitrate = tags?.bitrate ?? 0;
    return bitrate > 0 && bitrate < LOW_BITRATE && extensionOf(filePath) === 'mp3';
  },
  unavailableTracks: ({ isVolumeOffline }) => isVolumeOffline,
} satisfies Record<string, Test>;

export type CountedFilter = keyof typeof COUNTED_FILTERS;
type FilterCounts = Record<CountedFilter, number>;

/** By their tempo, from and up to. */
const ENERGIES = new Map([
  ['low', [0, 90]],
  ['medium', [90, 140]],
  ['high', [140, Number.POSITIVE_INFINITY]],
]);

/** The filters that other screens link to, each for one value. */
const VALUE_FILTERS = {
  byGenre: (value) => {
    const genre = value.toLowerCase();
    return ({ tags }) => tags?.genre?.some((other) => other.toLowerCase() === genre) ?? false;
  },
  byBpmRange: (value) => {
    const [from, to] = value.split('-').map(Number);
    return ({ tags }) => tags?.bpm !== undefined && Number(from) <= tags.bpm && tags.bpm < Number(to);
  },
  byEnergy: (value) => {
    const [from, to] = ENERGIES.get(value) ?? [];
    return ({ tags }) => Boolean(tags?.bpm) && Number(from) <= Number(tags?.bpm) && Number(tags?.bpm) < Number(to);
  },
  byEra: (value) => {
    return ({ tags }) => (tags?.year ? `${Math.floor(tags.year / 10) * 10}s` : 'Unknown') === value;
  },
  byKey: (value) => {
    return ({ tags }) => toCamelotKey(tags?.key) === toCamelotKey(value);
  },
} satisfies Record<string, (value: string) => Test>;
type ValueFilter = keyof typeof VALUE_FILTERS;

/** What the user has chosen to see. */
export interface TrackChoice {
  /** The name of a filter. One that an address names and nobody knows finds nothing. */
  filter: string | null;
  value: string | null;
  fileTypes: readonly string[];
}

export const EVERYTHING: TrackChoice = { filter: null, value: null, fileTypes: [] };

export function isValueFilter(filter: string | null): filter is ValueFilter {
  return filter !== null && Object.hasOwn(VALUE_FILTERS, filter);
}

export function chooseTracks(tracks: SerializedTrack[], { filter, value, fileTypes }: TrackChoice): SerializedTrack[] {
  const passes = filter === null ? undefined : testOf(filter, value);
  if (!passes && fileTypes.length === 0) return tracks;
  return tracks.filter(
    (track) =>
      (!passes || passes(track)) && (fileTypes.length === 0 || fileTypes.includes(extensionOf(track.filePath))),
  );
}

function testOf(filter: string, value: string | null): Test {
  if (isCounted(filter)) return COUNTED_FILTERS[filter];
  return isValueFilter(filter) && value !== null ? VALUE_FILTERS[filter](value) : () => false;
}

export interface TrackCounts {
  total: number;
  /** Within the chosen file types. */
  filters: FilterCounts;
  /** Within the chosen filter, as long as it is one of the counted ones. */
  fileTypes: Map<string, number>;
}

/** All figures of the filter bar, from one walk over the tracks. */
export function countTracks(tracks: readonly SerializedTrack[], { filter, fileTypes }: TrackChoice): TrackCounts {
  const names = Object.keys(COUNTED_FILTERS) as CountedFilter[];
  const tests: Test[] = Object.values(COUNTED_FILTERS);
  const passed = new Uint32Array(tests.length);
  const types = new Map<string, number>();
  const narrows = isCounted(filter) ? COUNTED_FILTERS[filter] : undefined;

  for (const track of tracks) {
    const type = extensionOf(track.filePath);
    if (!narrows || narrows(track)) types.set(type, (types.get(type) ?? 0) + 1);
    if (fileTypes.length > 0 && !fileTypes.includes(type)) continue;
    // By number: with names at hand, each track would leave a dozen small objects to clear up.
    for (let test = 0; test < tests.length; test++) if (tests[test]?.(track)) passed[test] = Number(passed[test]) + 1;
  }
  const filters = Object.fromEntries(names.map((name, test) => [name, passed[test]])) as FilterCounts;
  return { total: tracks.length, filters, fileTypes: types };
}

function isCounted(filter: string | null): filter is CountedFilter {
  return filter !== null && Object.hasOwn(COUNTED_FILTERS, filter);
}

function extensionOf(filePath: string): string {
  return filePath.slice(filePath.lastIndexOf('.') + 1).toLowerCase();
}

/** A genre has two characters, a letter among them, and no remark in brackets. */
function isGenre(genre: string): boolean {
  return genre.length >= 2 && /\p{L}/u.test(genre) && !/\[[^\]]*\]/.test(genre);
}
