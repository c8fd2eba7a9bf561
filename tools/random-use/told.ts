import type { NewRoutingRule } from '../../common/dj-pools';
import { SeratoCrateReader } from '../../main/dj/serato/crate-reader';
import { nameOf } from './songs';
import type { User } from './user';

interface Fact {
  value: string;
  /** The application has answered. Otherwise it may know it or not. */
  isSure: boolean;
}

/** What the user has told the application, and must find there after every later step: choices, crates, wishes and rules. */
export class Told {
  readonly #facts = new Map<string, Fact>();

  async tell(name: string, value: string, request: Promise<unknown>): Promise<void> {
    const fact = { value, isSure: false };
    this.#facts.set(name, fact);
    await request;
    fact.isSure = true;
  }

  /** Something of this may be changing. */
  doubt(part: string): void {
    for (const [name, fact] of this.#facts) if (name.includes(part)) fact.isSure = false;
  }

  /** Yields what the application does not know as it was told. What it knows now counts from here on. */
  async missing(user: User): Promise<string[]> {
    const known = await readKnown(user, [...this.#facts.keys()]);
    const faults: string[] = [];
    for (const [name, { value, isSure }] of this.#facts) {
      const now = known.get(name);
      const isLost = now !== value && isSure && !(now === undefined && (await isSettled(user, name)));
      if (isLost) faults.push(`${name.replaceAll('\n', ', ')}: ${value}, now ${now}`);
      if (now === undefined) this.#facts.delete(name);
      else this.#facts.set(name, { value: now, isSure: true });
    }
    return faults;
  }
}

export const RULES = 'Download rules';
export const choiceOf = (songId: string, trackId: number | '') => `Choice\n${songId}\n${trackId}`;
export const IN_CRATES = 'Crate\n';
/** Files go by their names: a crate does not follow those that are moved by hand. */
export const placeIn = (crate: string, filePath: string) => `${IN_CRATES}${crate}\n${nameOf(filePath)}`;
export const wishFor = ({ artist, title }: { artist: string; title: string }) => `Wish\n${artist}\n${title}`;
export const describeRules = (rules: NewRoutingRule[]) =>
  JSON.stringify(rules.map(({ condition = {}, destinationPath }) => [destinationPath, Object.entries(condition)]));

async function readKnown(user: User, names: string[]): Promise<Map<string, string>> {
  const { application } = user;
  const chosen = names.map((name) => name.split('\n')).filter(([kind]) => kind === 'Choice');
  const playlistTrackIds = [...new Set(chosen.map(([, songId = '']) => songId))];
  const choices = await application.ask('playlist-association:getBulk', { playlistTrackIds });
  const wishes = await application.ask('wishlist:getAll');
  const crates = await new SeratoCrateReader(user.home).readAllCrates();
  return new Map([
    [RULES, describeRules(await application.ask('dj:pools:get-routing-rules'))],
    ...choices.map((choice): [string, string] => [
      choiceOf(choice.playlistTrackId, choice.localTrackId),
      String(choice.isSelected),
    ]),
    ...crates.flatMap(({ path, trackPaths }) =>
      trackPaths.map((track): [string, string] => [placeIn(path, track), 'there']),
    ),
    ...wishes.map((wish): [string, string] => [wishFor(wish), wish.notes ?? '']),
  ]);
}

/** Choices and places in crates go with their files, and wishes when the library has the song. */
async function isSettled(user: User, name: string): Promise<boolean> {
  const [kind, first = '', second = ''] = name.split('\n');
  const isNamed = ({ filePath }: { filePath: string }) => nameOf(filePath) === second;
  if (kind === 'Choice') return !(await user.tracks()).some(({ id }) => id === Number(second));
  if (kind === 'Crate') return !(await user.presentTracks()).some(isNamed) || (await wasDeleted(user, second));
  if (kind !== 'Wish') return false;
  const [check] = await user.application.ask('wishlist:checkLibrary', [{ id: 0, artist: first, title: second }]);
  return check?.hasMatch ?? false;
}

/** Of several songs with one name, it may have been the one in the crate. */
async function wasDeleted(user: User, fileName: string): Promise<boolean> {
  const { items } = await user.application.ask('deleted-files:get-all', { limit: 10_000 });
  return items.some(({ originalPath }) => nameOf(originalPath) === fileName);
}
