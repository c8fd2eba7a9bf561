import type { NewRoutingRule } from '../../common/dj-pools';
import type { User } from './user';

interface Fact {
  value: string;
  /** The application has answered. Otherwise it may know it or not. */
  isSure: boolean;
}

/** What the user has told the application, and must find there after every later step: choices, wishes and rules. */
export class Told {
  readonly #facts = new Map<string, Fact>();

  async tell(name: string, value: string, request: Promise<unknown>): Promise<void> {
    const fact = { value, isSure: false };
    this.#facts.set(name, fact);
    await request;
    fact.isSure = true;
  }

  /** Something of this may be changing. */
  doubt(beginning: string): void {
    for (const [name, fact] of this.#facts) if (name.startsWith(beginning)) fact.isSure = false;
  }

  /** Yields what the application does not know as it was told. */
  async missing(user: User): Promise<string[]> {
    const known = await readKnown(user, [...this.#facts.keys()]);
    const lost = [...this.#facts].filter(([name, { value }]) => known.get(name) !== value);
    const faults: string[] = [];
    for (const [name, { value, isSure }] of lost) {
      const now = known.get(name);
      if (isSure && !(now === undefined && (await isSettled(user, name)))) faults.push(`${name}: ${value}, now ${now}`);
      if (now === undefined) this.#facts.delete(name);
      else this.#facts.set(name, { value: now, isSure: true });
    }
    return faults;
  }
}

export const RULES = 'Download rules';
export const choiceOf = (songId: string, trackId: number | '') => `Choice\n${songId}\n${trackId}`;
export const wishFor = ({ artist, title }: { artist: string; title: string }) => `Wish\n${artist}\n${title}`;
export const describeRules = (rules: NewRoutingRule[]) =>
  JSON.stringify(rules.map(({ condition = {}, destinationPath }) => [destinationPath, Object.entries(condition)]));

async function readKnown(user: User, names: string[]): Promise<Map<string, string>> {
  const { application } = user;
  const playlistTrackIds = [...new Set(names.flatMap((name) => readChoice(name)?.songId ?? []))];
  const choices = await application.ask('playlist-association:getBulk', { playlistTrackIds });
  const wishes = await application.ask('wishlist:getAll');
  return new Map([
    [RULES, describeRules(await application.ask('dj:pools:get-routing-rules'))],
    ...choices.map((choice): [string, string] => [
      choiceOf(choice.playlistTrackId, choice.localTrackId),
      String(choice.isSelected),
    ]),
    ...wishes.map((wish): [string, string] => [wishFor(wish), wish.notes ?? '']),
  ]);
}

/** Choices go with their files, and wishes when the library has the song. */
async function isSettled(user: User, name: string): Promise<boolean> {
  const choice = readChoice(name);
  if (choice) return !(await user.tracks()).some(({ id }) => id === choice.trackId);
  const [kind, artist = '', title = ''] = name.split('\n');
  if (kind !== 'Wish') return false;
  const [check] = await user.application.ask('wishlist:checkLibrary', [{ id: 0, artist, title }]);
  return check?.hasMatch ?? false;
}

function readChoice(name: string): { songId: string; trackId: number } | undefined {
  const [kind, songId = '', trackId] = name.split('\n');
  return kind === 'Choice' ? { songId, trackId: Number(trackId) } : undefined;
}
