import { type ReactNode, useCallback, useState } from 'react';
import type { DjCrateMembership, DjCrateModification } from '../../common/dj';
import type { ClusterTrack } from '../../common/duplicates';
import { CratePickerDialog } from '../dj/crates/crate-picker-dialog';
import { askMain } from '../kit/ask-main';

/** The crates of each file that is about to be deleted, by its track id. */
type CratesByTrack = Map<number, DjCrateMembership[]>;

export interface CrateDecision {
  trackId: number;
  modifications: DjCrateModification[];
}

interface Question {
  files: ClusterTrack[];
  replacements: ClusterTrack[];
  crates: DjCrateMembership[];
  answer: (modifications: DjCrateModification[] | undefined) => void;
}

/** Asks what becomes of the crates of files that are about to be deleted. */
export function useCrateQuestion() {
  const [question, setQuestion] = useState<Question>();

  /** What to change for which file: nothing when they are in no crate. Undefined when the user wants no file deleted. */
  const askAboutCrates = useCallback(
    async (files: ClusterTrack[], replacements: ClusterTrack[]): Promise<CrateDecision[] | undefined> => {
      const found = await findCrates(files);
      const crates = new Map([...found.values()].flat().map((crate) => [crate.crateId, crate]));
      if (crates.size === 0) return [];
      const modifications = await new Promise<DjCrateModification[] | undefined>((answer) =>
        setQuestion({ files, replacements, crates: [...crates.values()], answer }),
      );
      setQuestion(undefined);
      return modifications && shareOut(modifications, found);
    },
    [],
  );

  const crateQuestion: ReactNode = question?.files[0] && (
    <CratePickerDialog
      open
      isFromDuplicates
      deletedTrack={factsOf(question.files[0])}
      deletedTracksCount={question.files.length}
      crates={question.crates}
      replacementSuggestions={question.replacements.map(factsOf)}
      existingTrackIds={question.files.map(({ trackId }) => trackId)}
      onClose={() => question.answer(undefined)}
      onConfirm={async (modifications) => question.answer(modifications)}
    />
  );
  return { askAboutCrates, crateQuestion };
}

/** Files that are only in crates of djay Pro are not asked about: nothing is ever changed there. */
async function findCrates(files: ClusterTrack[]): Promise<CratesByTrack> {
  const { trackCrates } = await askMain(
    'dj:crates:get-for-tracks-bulk',
    files.map(({ trackId }) => trackId),
  );
  const entries = files.map(({ trackId }) => [trackId, trackCrates[trackId] ?? []] as const);
  return new Map(entries.filter(([, crates]) => crates.some(({ djAppSlug }) => djAppSlug !== 'djay')));
}

/** Each file gets what concerns its own crates. Crates that held none of them are changed once, with the first. */
function shareOut(modifications: DjCrateModification[], cratesByTrack: CratesByTrack): CrateDecision[] {
  const held = new Set([...cratesByTrack.values()].flat().map(({ crateId }) => crateId));
  return [...cratesByTrack].map(([trackId, crates], index) => ({
    trackId,
    modifications: modifications.filter(({ crateId }) =>
      held.has(crateId) ? crates.some((crate) => crate.crateId === crateId) : index === 0,
    ),
  }));
}

function factsOf({ trackId, path, metadata }: ClusterTrack) {
  const { title = '', artist = '', ...facts } = metadata;
  return { ...facts, title, artist, id: trackId, filePath: path };
}
