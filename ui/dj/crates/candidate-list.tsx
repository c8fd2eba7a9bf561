/*
 * Lists the tracks that can replace a deleted one and lets the user choose crates for each.
 * Candidates come from the suggestions passed in and from the tracks that the user picks in the
 * search; the picks are kept here, while the chosen crates belong to the parent and are changed
 * through `onChoose`. For every candidate the main process is asked which crates it is in already,
 * and those that also held the deleted track are chosen beforehand. Candidates from duplicates are
 * split over two tabs, others stand in one column.
 */
import Box from '@mui/material/Box';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import Typography from '@mui/material/Typography';
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react';
import type { DjProgramSlug } from '../../../common/dj';
import { askMain } from '../../kit/ask-main';
import { useText } from '../../locales/use-text';
import { CandidateCard } from './candidate-card';
import { CandidateSearch } from './candidate-search';
import { type CrateChoices, chooseCrates } from './crate-choices';
import type { CrateGroup } from './crate-tree';
import type { DeletedTrackFacts } from './deleted-track-summary';

/** A track that can take the place of a deleted one. */
export interface ReplacementCandidate {
  id: number;
  title: string;
  artist: string;
  filePath: string;
  fileName?: string;
  bitrate?: number;
  /** Bytes. */
  fileSize?: number;
  djAppsData?: readonly { djAppSlug: DjProgramSlug; cueCount: number; loopCount: number }[];
}

interface CandidateListProps {
  deletedTrack: DeletedTrackFacts;
  groups: readonly CrateGroup[];
  choices: CrateChoices;
  onChoose: Dispatch<SetStateAction<CrateChoices>>;
  replacementSuggestions?: readonly ReplacementCandidate[];
  isFromDuplicates?: boolean;
  /**
   * Tracks that are neither suggested nor offered by the search.
   */
  existingTrackIds?: readonly number[];
}

/** The tracks that can come into the crates, suggested ones and those that the user looks for. */
export function CandidateList(props: CandidateListProps) {
  const { deletedTrack, groups, choices, onChoose, replacementSuggestions = [], isFromDuplicates = false } = props;
  const text = useText();
  const [tab, setTab] = useState<'cluster' | 'search'>('cluster');
  // Kept here and not in the search, which is unmounted while the other tab is open. The picks
  // outlive that change.
  const [picked, setPicked] = useState<ReplacementCandidate[]>([]);
  const suggestions = replacementSuggestions.filter(({ id }) => !props.existingTrackIds?.includes(id));
  // Gets the picked tracks too, so one that was found by searching also starts with the crates it
  // is already in.
  usePresentCrates([...suggestions, ...picked], groups, onChoose);

  // Takes back the crates along with the track. Otherwise the parent would still hold choices for
  // a track that no longer has a card.
  const unpick = (id: number) => {
    setPicked((tracks) => tracks.filter((track) => track.id !== id));
    onChoose((all) => chooseCrates(all, id, []));
  };
  const togglePick = (track: ReplacementCandidate) => {
    if (picked.some(({ id }) => id === track.id)) unpick(track.id);
    else setPicked([...picked, track]);
  };
  // Without `onRemove` the cards have no remove button. Suggestions are drawn that way, since only
  // picked tracks can be taken off the list.
  const cardsOf = (tracks: readonly ReplacementCandidate[], onRemove?: (id: number) => void) =>
    tracks.map((track) => (
      <CandidateCard
        key={track.id}
        track={track}
        groups={groups}
        chosen={choices.get(track.id)}
        onChoose={(crateIds) => onChoose((all) => chooseCrates(all, track.id, crateIds))}
        onRemove={onRemove && (() => onRemove(track.id))}
      />
    ));
  // Made once because both layouts below use it. The search hides the deleted track, the
  // suggestions and the existing tracks, so none of them can be picked a second time; picked ones
  // are not hidden, so that they can be toggled off there.
  const search = (
    <>
      <CandidateSearch
        deletedTrack={deletedTrack}
        hiddenIds={[deletedTrack.id, ...suggestions.map(({ id }) => id), ...(props.existingTrackIds ?? [])]}
        picked={picked}
        onToggle={togglePick}
      />
      {picked.length > 0 && (
        <Typography variant="subtitle2">{text('crate-picker.picked', { count: picked.length })}</Typography>
      )}
      {cardsOf(picked, unpick)}
    </>
  );

  return (
    <Stack spacing={1.5} sx={{ minWidth: 0 }}>
      <Typography variant="subtitle1" component="h3">
        {text('crate-picker.candidates')}
      </Typography>
      {isFromDuplicates ? (
        <>
          <Box sx={{ borderBottom: 1, borderColor: 'divider' }}>
            <Tabs value={tab} onChange={(_event, chosen) => setTab(chosen)}>
              <Tab value="cluster" label={text('crate-picker.cluster', { count: suggestions.length })} />
              <Tab value="search" label={text('crate-picker.search-library')} />
            </Tabs>
          </Box>
          {tab === 'search' && search}
          {tab === 'cluster' && cardsOf(suggestions)}
          {tab === 'cluster' && suggestions.length === 0 && (
            <Typography color="textSecondary">{text('crate-picker.no-cluster')}</Typography>
          )}
        </>
      ) : (
        <>
          {suggestions.length > 0 && (
            <>
              <Typography variant="subtitle2">{text('crate-picker.suggested')}</Typography>
              {cardsOf(suggestions)}
              <Divider />
            </>
          )}
          {search}
        </>
      )}
    </Stack>
  );
}

/** A candidate that stands in some of the crates already keeps its place there. */
function usePresentCrates(
  candidates: readonly ReplacementCandidate[],
  groups: readonly CrateGroup[],
  onChoose: Dispatch<SetStateAction<CrateChoices>>,
): void {
  const ids = candidates.map(({ id }) => id);
  // The ids that were dealt with already. A ref, because remembering them must not cause another
  // render.
  const seen = useRef(new Set<number>());
  // The ids are part of the key, so each new pick asks again for the whole list. Until that answer
  // is there, `data` keeps the previous one instead of turning undefined.
  const { data } = useQuery({
    queryKey: ['crates', 'of-tracks', ids],
    queryFn: () => askMain('dj:crates:get-for-tracks-bulk', ids),
    enabled: ids.length > 0,
    placeholderData: keepPreviousData,
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each candidate
  useEffect(() => {
    // Only the crates that hold the deleted track. Where else a candidate stands plays no part in
    // replacing it.
    const members = groups.flatMap(({ crates }) =>
      crates.flatMap((crate) => (crate.containsDeletedTrack ? crate.id : [])),
    );
    // Object keys are text, while the choices go by number, hence the conversion.
    for (const [trackId, memberships] of Object.entries(data?.trackCrates ?? {})) {
      const id = Number(trackId);
      if (seen.current.has(id)) continue;
      // Marked at the first answer, even when no crate fits. A later answer, which names the
      // earlier candidates again, then cannot bring back a crate that the user has unticked.
      seen.current.add(id);
      // If the track is in crates 3 and 8 and the deleted one was in 3 and 5, only 3 is chosen
      // beforehand.
      const present = memberships.map(({ crateId }) => crateId).filter((crateId) => members.includes(crateId));
      // The user may have clicked before the answer came. An entry that exists already wins, and
      // returning the same object leaves the state unchanged.
      onChoose((choices) => (choices.has(id) ? choices : chooseCrates(choices, id, present)));
    }
  }, [data]);
}
