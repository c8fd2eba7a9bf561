/*
 * Edits, merges and undoes tags through the application, and checks that the files follow.
 * checkingTags wraps such an act: it waits until nothing is left to write, reads the tags of all
 * present files, lets the act run, waits again and compares. The files are read by a separate
 * library as well as by the application, so that a tag changed by mistake shows up even if the
 * application does not know of it. The id of the last log entry before the act divides what it did
 * from what came earlier. Damaged files are excused throughout, since their tags cannot be
 * written.
 */
import { setTimeout } from 'node:timers/promises';
import { parseFile } from 'music-metadata';
import type { SerializedTrack, TrackTags } from '../../common/library';
import type { TextToolField, TextToolOperation } from '../../common/tags';
import { isDamaged } from './log';
import type { User } from './user';

const FIELDS: TextToolField[] = ['title', 'artist', 'album', 'genre', 'comment'];
/**
 * When this runs out, untilWriting just returns, since an act may have nothing to write.
 */
const START_PATIENCE_MS = 5000;
/**
 * When this runs out, it is a fault: untilWritten throws.
 */
const WRITE_PATIENCE_MS = 60_000;

/** As a reader of another maker finds them, by the tag that they show. */
const SHOWN: Partial<Record<keyof TrackTags, string[]>> = {
  artist: ['artist', 'artists'],
};

export async function editTexts(user: User): Promise<void> {
  // The bracket has a meaning in search patterns and must be taken as plain text; the accent and
  // the emoji test how text is stored in the tags.
  const replace: TextToolOperation = {
    type: 'find-replace',
    ...{ find: user.chance.pick(['a', 'the', 'o', 'mix', '(']), replace: user.chance.pick(['', 'é', 'Rework ', '🎧']) },
    ...{ caseSensitive: false, wholeWord: false, removeEmptyBrackets: true },
  };
  const changeCase: TextToolOperation = { type: 'change-case', mode: user.chance.pick(['uppercase', 'titlecase']) };
  const operation = user.chance.pick([replace, changeCase, { type: 'convert-ascii' } as const]);
  const fields = [user.chance.pick(FIELDS)];
  const changes = await user.application.ask('text-tools:preview', { operation, fields });
  // Applies just some of what the preview proposed, at most 25, as a user who unticks the rest.
  await user.application.ask('text-tools:apply', user.some(changes, 25));
}

export async function mergeGenres(user: User): Promise<void> {
  const genres = user.some(await user.application.ask('genres:get-all'), 3);
  // The genre that is kept is one of those being merged. Without genres there is none, and nothing
  // is done.
  const [canonical] = genres;
  if (canonical) await user.application.ask('genres:consolidate', genres, canonical);
}

export async function undoEdits(user: User): Promise<void> {
  const { items } = await user.application.ask('metadata-change-log:get-recent', 1, 100);
  // What is undone already cannot be undone again, and an undo is not itself undone.
  const [change] = user.some(
    items.filter(({ isReverted, source }) => !isReverted && source !== 'undo'),
    1,
  );
  if (!change) return;
  // Either this one change, or all that were made together with it.
  if (user.chance.happens(0.5)) await user.application.ask('metadata-change-log:revert', change.id);
  else await user.application.ask('metadata-change-log:revert-batch', change.batchId);
}

/** Does something to the tags, and looks whether the files then say what the library and its log say, and nothing else. */
export async function checkingTags(user: User, act: (user: User) => Promise<void>): Promise<void> {
  // Edits of earlier steps may still be on their way to the files, and would look like changes
  // that this act made.
  await untilWritten(user);
  const before = new Map<string, Record<string, unknown>>();
  const tracks = await user.presentTracks();
  await Promise.all(tracks.map(async ({ filePath }) => before.set(filePath, await shownTags(filePath))));
  // Log ids grow, so all that the act logs lies above this one. With an empty log, 0 lets every
  // entry count.
  const [lastChange] = (await user.application.ask('metadata-change-log:get-recent', 1, 1)).items;
  await act(user);
  await untilWritten(user);
  const faults = (
    await Promise.all((await user.tracks()).map((track) => compareTags(user, track, before, lastChange?.id ?? 0)))
  ).flat();
  if (faults.length > 0) throw new Error(faults.join('\n      '));
}

/** Waits until tags are being written, if there are any to write. */
export async function untilWriting(user: User): Promise<void> {
  for (const limit = Date.now() + START_PATIENCE_MS; Date.now() < limit; await setTimeout(10)) {
    if ((await user.application.ask('metadata-queue:status')).pendingChanges > 0) return;
  }
}

/** Waits until every change of a tag is in its file. In damaged ones it is tried again and again. */
async function untilWritten(user: User): Promise<void> {
  // The limit is checked after the status, so there is at least one look, and what is finished at
  // the last moment still counts.
  for (const limit = Date.now() + WRITE_PATIENCE_MS; ; await setTimeout(200)) {
    const status = await user.application.ask('metadata-queue:status');
    // Being idle is not enough, as changes may still be waiting. They may wait for good if they
    // belong to damaged files.
    if (!status.isProcessing && (await areDamaged(user, status.pendingTrackIds))) return;
    if (Date.now() > limit) throw new Error(`Tags are not written: ${JSON.stringify(status)}`);
  }
}

async function areDamaged(user: User, trackIds: number[]): Promise<boolean> {
  if (trackIds.length === 0) return true;
  // Tracks that have left the library meanwhile drop out here and do not hold up the wait.
  const tracks = (await user.tracks()).filter(({ id }) => trackIds.includes(id));
  return tracks.every(({ filePath }) => isDamaged(filePath));
}

async function compareTags(
  user: User,
  { id, filePath, tags }: SerializedTrack,
  allBefore: Map<string, Record<string, unknown>>,
  lastChange: number,
): Promise<string[]> {
  const before = allBefore.get(filePath);
  // The file was not at this path before the act, so there is nothing to compare it with.
  if (!before) return [];
  const after = await shownTags(filePath);
  // The names of both sides are taken, so a tag that has come or gone is found as well as one with
  // another value.
  const different = Object.keys({ ...before, ...after }).filter(
    (name) => JSON.stringify(before[name]) !== JSON.stringify(after[name]),
  );
  const log = await user.application.ask('metadata-change-log:get-track', id);
  // Sorted from old to new, so that the last change of a field replaces those before it. With 10
  // as the last id before the act and title changes 11 and 14, 14 stays.
  const latest = new Map(
    log
      .filter(({ id: change }) => change > lastChange)
      .sort((one, other) => one.id - other.id)
      .map((change) => [change.field, change]),
  );
  // A change of the artist shows under two names in the other reader, and both are then allowed to
  // differ.
  const named = [...latest.keys()].flatMap((field) => SHOWN[field] ?? [field]);
  const written = latest.size > 0 ? await user.application.ask('metadata-search:read-file-metadata', filePath) : null;
  return [
    ...different.filter((name) => !named.includes(name)).map((name) => `${name} changed unasked`),
    ...[...latest.values()].flatMap(({ field, newValue, fileWriteStatus, writeError }) => {
      // The log holds values as JSON, so the library's is put the same way; a tag that is gone is
      // null on both sides.
      const library = JSON.stringify(tags?.[field] ?? null);
      // One value and a list of one count as the same: "House" and ["House"] both become
      // ["House"], and no value becomes an empty list.
      const inFile = JSON.stringify([(written as TrackTags | null)?.[field] ?? []].flat());
      if (library !== (newValue ?? 'null')) return [`${field} is ${library}, and ${newValue} in the log`];
      // A failed write is excused in a damaged file alone; elsewhere it is a fault, with the
      // reason that the log gives.
      if (fileWriteStatus === 'failed') return isDamaged(filePath) ? [] : [`${field} was not written: ${writeError}`];
      // The file is held against the library only once the log calls the change written; before
      // that, it may rightly differ.
      const isSame = fileWriteStatus !== 'written' || inFile === JSON.stringify([tags?.[field] ?? []].flat());
      return isSame ? [] : [`${field} is ${library}, and ${inFile} in the file`];
    }),
  ].map((fault) => `${fault}: ${filePath}`);
}

async function shownTags(path: string): Promise<Record<string, unknown>> {
  // A damaged file shows none.
  const { common } = await parseFile(path).catch(() => ({ common: {} }));
  // An empty result both before and after the act means no difference, so damaged files raise no
  // fault here.
  return { ...common };
}
