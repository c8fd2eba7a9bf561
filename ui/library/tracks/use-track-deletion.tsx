import Typography from '@mui/material/Typography';
import type { OptionsObject } from 'notistack';
import { type ReactNode, useCallback, useState } from 'react';
import type { DjCrateMembership, DjCrateModification } from '../../../common/dj';
import { errorOf } from '../../../common/failures';
import type { DeletionSource, SerializedTrack } from '../../../common/library';
import type { ReplacementCandidate } from '../../dj/crates/candidate-list';
import { CratePickerDialog } from '../../dj/crates/crate-picker-dialog';
import type { DeletedTrackFacts } from '../../dj/crates/deleted-track-summary';
import { modifyCrates } from '../../dj/crates/modify-crates';
import { askMain } from '../../kit/ask-main';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { type Text, useText } from '../../locales/use-text';
import { useMediaPlayerStore } from '../../player/media-player-store';
import { analytics } from '../../services/analytics';
import { tracksChanged } from '../tracks-changed';

export interface TrackDeletionOptions {
  /** The kind of screen that deletes. My Music unless given. */
  source?: DeletionSource;
  /** What the user is asked about tracks that are in no crate. False where they were asked already. */
  question?: { title: ReactNode; content: ReactNode } | false;
  /** Other files of the same song, which take the place of the deleted ones in crates unless the user says otherwise. */
  copies?: readonly ReplacementCandidate[];
  /** The first words of the notice that tells why it failed: "Failed to delete track:". */
  failure?: string;
  /** Goes around the work, or does it in another way. What it throws is told as the reason. */
  work?: (moveToDeletedFolder: () => Promise<void>) => Promise<void>;
}

interface Question extends TrackDeletionOptions {
  tracks: readonly DeletedTrackFacts[];
  crates: CratesByTrack;
  answer: (answer: Answer) => void;
}

type Answer = 'keep' | 'delete' | 'delete, crates have changed';

/** The crates that would keep an entry of a deleted track, by its id. */
type CratesByTrack = Map<number, DjCrateMembership[]>;

/** What the user reads about a track that is being deleted. */
export function factsOfTrack({ id, filePath, tags }: SerializedTrack): DeletedTrackFacts {
  return { ...tags, id, filePath, artist: tags?.artist?.join(', ') };
}

/**
 * Deletes tracks from wherever they are shown: asks the user, also about the crates that hold them, has the player let go
 * of the files, moves them to the Deleted folder and takes them out of the lists. A failure is told in a notice.
 */
export function useTrackDeletion() {
  const text = useText();
  const [question, setQuestion] = useState<Question>();
  const [isOpen, setOpen] = useState(false);

  /** Answers when the tracks are gone, and nothing when they stay. */
  const deleteTracks = useCallback(
    async (
      tracks: readonly DeletedTrackFacts[],
      options: TrackDeletionOptions = {},
    ): Promise<{ wereInCrates: boolean } | undefined> => {
      const tell = (failure: string, error: unknown, notice?: OptionsObject) => {
        console.error(failure, error);
        showNotice(`${failure} ${explainFailure(error as Error, text)}`, 'error', notice);
      };
      const trackIds = tracks.map(({ id }) => id);
      const { source = 'my_music', work = (move) => move() } = options;
      try {
        // Before any crate loses a song that stays.
        for (const trackId of trackIds) await ask('track:check-deletion', { trackId, deletionSource: source });
      } catch (error) {
        tell(options.failure ?? text('delete-file.failed'), error);
        return undefined;
      }
      const crates = await findCrates(trackIds).catch((error) => tell(text('crates.failed'), error));
      if (!crates) return undefined;

      let answer: Answer = 'delete';
      if (crates.size > 0 || options.question !== false) {
        answer = await new Promise<Answer>((resolve) => {
          setQuestion({ ...options, tracks, crates, answer: resolve });
          setOpen(true);
        });
        setOpen(false);
      }
      if (answer === 'keep') return undefined;

      stopPlaying(trackIds);
      try {
        await work(() => moveToDeletedFolder(trackIds, source));
      } catch (error) {
        if (answer === 'delete') tell(options.failure ?? text('delete-file.failed'), error);
        // What the user now has to put right is not gone after some seconds.
        else tell(text('crate-picker.file-stays'), error, { persist: true });
        return undefined;
      }
      await tracksChanged({ removedIds: trackIds });
      return { wereInCrates: crates.size > 0 };
    },
    [text],
  );

  return { deleteTracks, deletionDialog: question && <DeletionDialog {...question} isOpen={isOpen} /> };
}

function DeletionDialog({ tracks, crates, question, copies, answer, isOpen }: Question & { isOpen: boolean }) {
  const text = useText();
  const [first] = tracks;
  if (!first) return null;
  if (crates.size === 0) {
    const { title, content } = question || usualQuestion(first, text);
    return (
      <ConfirmDialog
        open={isOpen}
        title={title}
        content={content}
        onClose={() => answer('keep')}
        onConfirm={() => answer('delete')}
      />
    );
  }
  return (
    <CratePickerDialog
      open={isOpen}
      isFromDuplicates={copies !== undefined}
      deletedTrack={first}
      deletedTracksCount={tracks.length}
      crates={[...new Map([...crates.values()].flat().map((crate) => [crate.crateId, crate])).values()]}
      replacementSuggestions={copies}
      existingTrackIds={tracks.map(({ id }) => id)}
      onClose={() => answer('keep')}
      onConfirm={async (modifications) => {
        await changeCrates(modifications, crates, text);
        answer(modifications.length > 0 ? 'delete, crates have changed' : 'delete');
      }}
    />
  );
}

function usualQuestion({ filePath }: DeletedTrackFacts, text: Text) {
  return {
    title: text('delete-file.title'),
    content: (
      <>
        {text('delete-file.moves')}
        <Typography color="primary" sx={{ fontWeight: 'bold', overflowWrap: 'anywhere', marginBlock: 1 }}>
          {filePath}
        </Typography>
        {text('delete-file.restore')}
      </>
    ),
  };
}

/** Tracks that are only in crates of djay Pro are not asked about: nothing is ever changed there. */
async function findCrates(trackIds: number[]): Promise<CratesByTrack> {
  const { trackCrates } = await askMain('dj:crates:get-for-tracks-bulk', trackIds);
  const entries = trackIds.map((id) => [id, trackCrates[id] ?? []] as const);
  return new Map(entries.filter(([, crates]) => crates.some(({ djAppSlug }) => djAppSlug !== 'djay')));
}

/** Each track gets what concerns its own crates. Crates that held none of them are changed once, with the first. */
async function changeCrates(
  modifications: DjCrateModification[],
  cratesByTrack: CratesByTrack,
  text: Text,
): Promise<void> {
  const held = new Set([...cratesByTrack.values()].flat().map(({ crateId }) => crateId));
  const errors = new Set<string>();
  for (const [index, [trackId, crates]] of [...cratesByTrack].entries()) {
    const own = modifications.filter(({ crateId }) =>
      held.has(crateId) ? crates.some((crate) => crate.crateId === crateId) : index === 0,
    );
    await modifyCrates(trackId, own, text).catch(({ message }) => errors.add(message));
  }
  if (errors.size > 0) throw new Error([...errors].join('\n'));
}

/** Some systems do not let go of a file that is being played. */
function stopPlaying(trackIds: number[]): void {
  const { currentTrack, cleanup } = useMediaPlayerStore.getState();
  if (trackIds.some((id) => id === currentTrack?.dbTrackId)) cleanup();
}

async function moveToDeletedFolder(trackIds: number[], deletionSource: DeletionSource): Promise<void> {
  for (const trackId of trackIds) {
    await ask('track:soft-delete', { trackId, deletionSource });
    analytics.logTrackDelete(deletionSource);
  }
}

async function ask(
  name: 'track:check-deletion' | 'track:soft-delete',
  request: { trackId: number; deletionSource: DeletionSource },
): Promise<void> {
  const answer = await askMain(name, request);
  if (!answer.success) throw errorOf(answer);
}
