import type {
  AIGeneratedTrack,
  GeneratedPlaylist,
  GenerateRequest,
  GenerateResponse,
  PlaylistBrief,
} from '../../ui/ai-discovery/discovery-records';
import { type CloudRequest, Refused, type Routes, signedIn } from './routes';

/** What the service has to know before it makes a set. */
const QUESTIONS = [
  { missingField: 'occasion', followUpQuestion: 'What is the occasion?', hint: 'A wedding, a club night, a dinner…' },
  {
    missingField: 'genre_blend',
    followUpQuestion: 'Which genres should it blend?',
    followUpOptions: ['House', 'Disco', 'Funk'].map((name) => ({ label: name, value: name.toLowerCase() })),
  },
];

interface KnownMusic {
  /** Every set is made of these. */
  songs: Pick<AIGeneratedTrack, 'title' | 'artist'>[];
  /** Takes the place of the last song when a set is changed. "shorter" only takes the last one away. */
  other: Pick<AIGeneratedTrack, 'title' | 'artist'>;
  /** Each user has them already. */
  stored?: GeneratedPlaylist[];
  phases?: GenerateResponse['phases'];
}

/**
 * Holds conversations, and keeps the sets they lead to. It asks two questions, then has to fetch music for a moment. "just"
 * as the first word gets a set at once, "weather" anywhere is none of its business, and "nonsense" ends the conversation.
 */
export function aiSetRoutes({ songs, other, stored = [], phases = [] }: KnownMusic): Routes {
  const sets: GeneratedPlaylist[] = [...stored];
  /** What was fetched music for. */
  const fetched = new Set<string>();

  const find = (request: CloudRequest): GeneratedPlaylist => {
    signedIn(request);
    const set = sets.find(({ id }) => id === request.params.id);
    if (!set) throw new Refused(404, { message: 'There is no such set.' });
    return set;
  };

  const makeSet = (prompt: string, brief: PlaylistBrief): GeneratedPlaylist => {
    const tracks = songs.map((song, index) => toTrack(song, index + 1));
    const set = {
      id: `set-${sets.length + 1}`,
      name: null,
      prompt,
      status: 'ready',
      track_count: tracks.length,
      created_at: new Date().toISOString(),
      summary: { top_genres: brief.genre_blend, top_keys: ['8A', '9A'], bpm_min: 118.4, bpm_max: 126 },
      parsed_query: brief,
      tracks,
    };
    sets.unshift(set);
    return set;
  };

  return {
    'POST /ai/playlist/generate': (request): Partial<GenerateResponse> => {
      signedIn(request);
      const { message, history = [] }: GenerateRequest = request.body;
      if (message.includes('nonsense')) throw new Refused(410, { status: 'abandoned', followUpMessage: 'Goodbye.' });
      if (message.includes('weather')) return { status: 'off-topic', followUpMessage: 'I only know about music.' };

      const said = [...history, { role: 'user', content: message }];
      const answers = QUESTIONS.map(({ followUpQuestion }) => {
        const place = said.findLastIndex(({ content }) => content === followUpQuestion);
        return place >= 0 ? said[place + 1]?.content : undefined;
      });
      const [occasion, genres] = answers;
      const brief = { occasion, genre_blend: genres?.split(', '), recognition: 'mixed' };
      const prompt = said[0]?.content ?? '';
      if (!prompt.startsWith('just')) {
        const question = QUESTIONS.find((_question, index) => !answers[index]);
        if (question) return { status: 'needs-more', brief, ...question };
        if (!fetched.has(prompt)) {
          fetched.add(prompt);
          return { status: 'hydrating', brief, followUpQuestion: 'Digging through the crates…', retryAfterSeconds: 2 };
        }
      }
      const { id, name, tracks } = makeSet(prompt, brief);
      return { status: 'ready', generatedPlaylistId: id, name, brief, tracks, phases };
    },
    'POST /ai/playlist/:id/refine': (request) => {
      const set = find(request);
      const { message } = request.body;
      if (message.includes('weather')) return { status: 'off-topic', followUpMessage: 'I only know about music.' };
      const kept = (set.tracks ?? []).slice(0, -1);
      set.tracks = message.includes('shorter') ? kept : [...kept, toTrack(other, kept.length + 1)];
      return { status: 'ready' };
    },
    'GET /ai/generated-playlists': (request) => {
      signedIn(request);
      const [skip, take] = ['skip', 'take'].map((name) => Number(request.query.get(name)));
      return { playlists: sets.slice(skip, Number(skip) + Number(take)).map(({ tracks, ...listed }) => listed) };
    },
    'GET /ai/playlist/:id': find,
    'DELETE /ai/playlist/:id': (request) => {
      sets.splice(sets.indexOf(find(request)), 1);
    },
  };
}

/** The service knows some songs better than others. */
function toTrack(song: KnownMusic['other'], position: number): AIGeneratedTrack {
  const known = { trackId: `song-${song.title}`, bpm: 120.4 + position, camelotKey: `${position}A`, energy: 0.7 };
  return { ...song, position, ...(position % 3 > 0 && known) };
}
