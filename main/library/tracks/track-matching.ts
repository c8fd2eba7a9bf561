import type { TrackMatchQuery, TrackTags } from '../../../common/library';
import { buildFtsQueryOfName, cleanFts } from '../../database/full-text/clean-fts';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import { logger } from '../../logger';
import { creditsOf, parseArtistString } from '../../matching/artist-names';
import { PRIMARY_MIN_SCORE, SWAP_RETRY_MIN_SCORE, scoreCandidate } from '../../matching/candidate-score';
import { markDoubtful } from '../../matching/same-song';
import { passesStrictFieldGate, sanitizeTitleForMatching } from '../../matching/text-similarity';

interface IndexQuery {
  weight: number;
  text: string;
}

/** A track that may stand for the one that was asked for. */
interface LibraryMatch {
  id: number;
  isMissing: boolean;
  /** It is another song of a like name, or one of several that the name alone fits. */
  isDoubtful: boolean;
}

interface Candidate {
  id: number;
  score: number;
  title: string;
  artists: string[];
  bpm?: number;
  isMissing: boolean;
}

interface Hit {
  id: number;
  tags: string;
  isMissing: number;
}

const MOST_HITS = 30;
const MOST_RESULTS = 8;

/** The plus keeps SQLite from going through all tracks that are not deleted, instead of the few hits. */
const SEARCH = `
  SELECT t.id, t.tags, t.isMissing FROM (
    SELECT rowid AS id, rank AS place FROM tracks_fts WHERE tracks_fts MATCH ? ORDER BY rank LIMIT ?
  ) hit JOIN tracks t ON t.id = hit.id WHERE +t.isDeleted = 0 ORDER BY hit.place`;

/** Finds the library's own track for one that is named elsewhere: in a playlist, a wishlist or a suggestion. */
export class TrackMatching {
  readonly #runner: SqlQueryRunner;

  constructor(runner: SqlQueryRunner) {
    this.#runner = runner;
  }

  /** Best first. None when nothing is alike enough. */
  async matchTracks(query: TrackMatchQuery, limit = 10): Promise<LibraryMatch[]> {
    const found = await this.#find(query, limit, PRIMARY_MIN_SCORE);
    const isSwapped = found.length === 0 && canSwap(query);
    const matches = isSwapped ? await this.#findSwapped(query, limit) : found;
    return matches.map(({ id, isMissing, isDoubtful }) => ({ id, isMissing, isDoubtful }));
  }

  /** People write title and artist in either order. What is found so must be alike as a whole. */
  async #findSwapped(query: TrackMatchQuery, limit: number): Promise<LibraryMatch[]> {
    const swapped = { ...query, artist: query.title, title: query.artist };
    const asked = { title: swapped.title ?? '', artist: swapped.artist ?? '' };
    const isAlike = ({ title, artists }: Candidate) =>
      creditsOf(artists).some((artist) => passesStrictFieldGate(asked, { title, artist }));
    const matches = await this.#find(swapped, limit, SWAP_RETRY_MIN_SCORE, isAlike);
    if (matches.length > 0) {
      const names = `"${query.artist}" - "${query.title}"`;
      logger.info(`[track-match-rescued] swapped-orientation match for ${names} (${matches.length} results)`);
    }
    return matches;
  }

  async #find(query: TrackMatchQuery, limit: number, minimum: number, isAlike = (_candidate: Candidate) => true) {
    const queries = planQueries(query);
    if (queries.length === 0) return [];
    const candidates = new Map<number, Candidate>();
    const failures: unknown[] = [];
    // All at once: a playlist asks for thousands of songs, and several threads answer.
    const hitLimit = Math.min(3 * limit, MOST_HITS);
    const answers = await Promise.allSettled(
      queries.map(({ text }) => this.#runner.query<Hit>(SEARCH, [text, hitLimit])),
    );
    for (const [index, { weight, text }] of queries.entries()) {
      const answer = answers[index];
      if (answer?.status !== 'fulfilled') {
        // The other queries still find most tracks.
        failures.push(answer?.reason);
        logger.warn(`[track-match] FTS query failed: ${text}`, answer?.reason);
        continue;
      }
      for (const [place, hit] of answer.value.entries()) {
        const candidate = candidates.get(hit.id) ?? toCandidate(hit);
        candidate.score += weight * (0.8 + 0.2 * ((answer.value.length - place) / answer.value.length));
        candidates.set(hit.id, candidate);
      }
    }
    if (failures.length === queries.length) throw failures[0];
    // Where only a title is known, the artist often stands in it.
    const asked = query.term || query.artist ? query : { term: query.title, bpm: query.bpm };
    const alike = [...candidates.values()]
      .map((candidate) => ({ ...candidate, score: scoreCandidate(candidate.score, asked, toScored(candidate)) }))
      .filter((candidate) => candidate.score >= minimum && isAlike(candidate))
      .sort((one, other) => other.score - one.score);
    const matches = markDoubtful(query, alike)
      .sort((one, other) => Number(one.isDoubtful) - Number(other.isDoubtful))
      .slice(0, Math.min(limit, MOST_RESULTS));
    if (matches.length === 0 && minimum === PRIMARY_MIN_SCORE) {
      const none = `no FTS candidates queries=${queries.length} ftsErrors=${failures.length}`;
      logMiss(query, candidates.size === 0 ? none : `all ${candidates.size} candidates below minScore`);
    }
    return matches;
  }
}

/** What the text index is asked, surest first: the exact words count most, a shortened title least. */
function planQueries({ term, artist, title }: TrackMatchQuery): IndexQuery[] {
  if (term) {
    // Nobody types capitals into a search.
    const text = buildFtsQueryOfName(term.toUpperCase());
    return text ? [{ weight: 500, text }] : [];
  }
  if (!title) {
    logger.warn('Both artist and title must be provided for matching');
    return [];
  }
  if (!artist) return planQueriesByTitle(title);
  const artistWords = buildFtsQueryOfName(artist);
  const titleWords = buildFtsQueryOfName(title);
  if (!artistWords || !titleWords) return [];

  const names = parseArtistString(artist);
  const singleNames = names.length > 1 ? names.slice(0, 2).map(cleanFts) : [];
  const shortTitle = sanitizeTitleForMatching(title);
  const shortTitleWords = shortTitle === title ? '' : buildFtsQueryOfName(shortTitle);
  return [
    { weight: 1000, text: `artist: "${cleanFts(artist)}" AND title: "${cleanFts(title)}"` },
    { weight: 800, text: `artist: (${artistWords}) AND title: (${titleWords})` },
    ...singleNames
      .filter((name) => name.length >= 3)
      .map((name) => ({ weight: 600, text: `artist: "${name}" AND title: (${titleWords})` })),
    ...(shortTitleWords ? [{ weight: 550, text: `artist: (${artistWords}) AND title: (${shortTitleWords})` }] : []),
  ];
}

/** A song whose artist nobody wrote down. Often that name stands in the title, with nothing between them. */
function planQueriesByTitle(title: string): IndexQuery[] {
  const words = buildFtsQueryOfName(title);
  const shortWords = buildFtsQueryOfName(sanitizeTitleForMatching(title));
  return [
    ...(words ? [{ weight: 800, text: `title: (${words})` }] : []),
    ...(shortWords && shortWords !== words ? [{ weight: 550, text: `title: (${shortWords})` }] : []),
    ...(cleanFts(title).includes(' ') ? [{ weight: 550, text: words }] : []),
  ];
}

function toCandidate({ id, tags, isMissing }: Hit): Candidate {
  const { title = '', artist = [], bpm }: TrackTags = JSON.parse(tags);
  return { id, score: 0, title, artists: [artist].flat(), bpm, isMissing: isMissing === 1 };
}

const toScored = ({ artists, ...names }: Candidate) => ({ ...names, artist: artists.join(' ') });

function canSwap({ term, artist, title, disableSwapFallback }: TrackMatchQuery): boolean {
  return !disableSwapFallback && !term && !!artist && !!title && artist.toLowerCase() !== title.toLowerCase();
}

function logMiss(query: TrackMatchQuery, reason: string): void {
  const retrying = canSwap(query) ? ' (retrying swapped)' : '';
  logger.info(`[track-match-miss] ${reason}${describeQuery(query)}${retrying}`);
}

/** For the log. */
export function describeQuery({ artist = '', title = '', term = '' }: TrackMatchQuery): string {
  return ` artist="${artist}" title="${title}" term="${term}"`;
}
