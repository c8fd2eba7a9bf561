/*
 * Lets the user spread the crates of a track over replacement tracks and then hands the resulting
 * changes to the parent, which carries them out. The choices live here as a map from track to
 * crates; the candidate list edits them, the summary shows which crates are covered, and
 * confirming turns them into modifications. If the parent's promise rejects, the dialog stays open
 * in a second state that shows the failure and offers to go on without modifications.
 */
import Inventory2Rounded from '@mui/icons-material/Inventory2Rounded';
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Typography from '@mui/material/Typography';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import type { DjCrateMembership, DjCrateModification } from '../../../common/dj';
import { askMain } from '../../kit/ask-main';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { CandidateList, type ReplacementCandidate } from './candidate-list';
import { choicesAtFirst, toModifications } from './crate-choices';
import { buildCrateGroups } from './crate-tree';
import { type DeletedTrackFacts, DeletedTrackSummary } from './deleted-track-summary';

interface CratePickerProps {
  open: boolean;
  /** The user has thought better of it. */
  onClose: () => void;
  /**
   * Changes the crates and deletes the track. When that fails, the user reads why and can have the track deleted all the
   * same: then there are no modifications.
   */
  onConfirm: (modifications: DjCrateModification[]) => Promise<void>;
  deletedTrack: DeletedTrackFacts;
  /** The crates that hold the track. */
  crates: readonly DjCrateMembership[];
  replacementSuggestions?: readonly ReplacementCandidate[];
  /** The suggestions are the other tracks of a cluster of duplicates. */
  isFromDuplicates?: boolean;
  /** Tracks that are never offered. */
  existingTrackIds?: readonly number[];
  deletedTracksCount?: number;
}

/** Asks what shall take the place of a track in its crates before it is deleted. */
export function CratePickerDialog({ open, ...props }: CratePickerProps) {
  // The inner component is mounted only while open, so each opening begins with fresh choices and
  // no old failure.
  return open ? <CratePicker {...props} /> : null;
}

function CratePicker({
  onClose,
  onConfirm,
  deletedTrack,
  crates,
  deletedTracksCount = 1,
  ...candidates
}: Omit<CratePickerProps, 'open'>) {
  const text = useText();
  // Only duplicates can begin with a choice. For other suggestions the list of copies is empty,
  // which gives an empty map; a single copy 20 of a track in Serato crates 1 and 2 begins as 20 →
  // {1, 2}.
  const [choices, setChoices] = useState(() => {
    const copies = candidates.isFromDuplicates ? candidates.replacementSuggestions : undefined;
    return choicesAtFirst(crates, copies?.map(({ id }) => id) ?? []);
  });
  const [isApplying, setApplying] = useState(false);
  const [failure, setFailure] = useState<Error>();
  const allCrates = useQuery({ queryKey: ['crates', 'all'], queryFn: () => askMain('dj:crates:get-all') });
  // While the list is loading or has failed, its data is undefined and the groups hold only the
  // crates of the track. Crates yet to be made get their ids below 0 in this build, and
  // `toModifications` looks chosen ids up in these same groups.
  const groups = useMemo(() => buildCrateGroups(crates, allCrates.data), [crates, allCrates.data]);
  // Merges the crates of all candidates: 20 → {1, 2} and 21 → {1} give {1, 2}.
  const chosen = new Set([...choices.values()].flatMap((crateIds) => [...crateIds]));
  // Counts only crates that hold the track. Choosing nothing but a crate around them leaves the
  // warning below in place.
  const isAnyReplaced = crates.some(({ crateId }) => chosen.has(crateId));

  useEffect(() => analytics.logCratePickerOpened(), []);

  const confirm = async () => {
    analytics.logCratePickerConfirmed();
    setApplying(true);
    try {
      // The first attempt sends the chosen changes. Once one has failed, the list is empty, which
      // asks the parent for the deletion alone.
      await onConfirm(failure === undefined ? toModifications(choices, crates, groups) : []);
    } catch (error) {
      // Never reset while the dialog is mounted, so every later confirmation goes without
      // modifications.
      setFailure(error as Error);
      // Only a failure unlocks the buttons. After success they stay locked until the parent takes
      // the dialog away, so that a second click cannot apply the changes twice.
      setApplying(false);
    }
  };

  // Without a handler, Escape and a click beside the dialog do nothing while changes are being
  // applied, in line with the disabled cancel button.
  return (
    <Dialog open onClose={isApplying ? undefined : onClose} maxWidth={failure === undefined ? 'lg' : 'sm'} fullWidth>
      <DialogTitle sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <Inventory2Rounded color="primary" />
        {text('crate-picker.title')}
      </DialogTitle>
      <DialogContent dividers>
        {failure !== undefined ? (
          <Failure error={failure} />
        ) : allCrates.isPending ? (
          <Box sx={{ display: 'grid', placeItems: 'center', minHeight: 300 }}>
            <CircularProgress />
          </Box>
        ) : (
          <Box sx={{ display: 'grid', gridTemplateColumns: 'minmax(220px, 1fr) 2fr', gap: 3 }}>
            <DeletedTrackSummary track={deletedTrack} count={deletedTracksCount} groups={groups} replaced={chosen} />
            <CandidateList
              {...candidates}
              deletedTrack={deletedTrack}
              groups={groups}
              choices={choices}
              onChoose={setChoices}
            />
          </Box>
        )}
      </DialogContent>
      <DialogActions>
        {!isAnyReplaced && failure === undefined && (
          <Typography variant="body2" sx={{ marginInlineEnd: 'auto', paddingInlineStart: 2, color: 'warning.dark' }}>
            {text('crate-picker.no-replacement')}
          </Typography>
        )}
        <Button size="small" color="secondary" disabled={isApplying} onClick={onClose}>
          {text('cancel')}
        </Button>
        <Button
          size="small"
          variant="contained"
          color={failure === undefined ? 'primary' : 'error'}
          disabled={allCrates.isPending}
          loading={isApplying}
          loadingPosition="start"
          onClick={() => void confirm()}
        >
          {text(
            isApplying
              ? 'crate-picker.applying'
              : failure === undefined
                ? 'crate-picker.confirm'
                : 'crate-picker.delete-anyway',
          )}
        </Button>
      </DialogActions>
    </Dialog>
  );
}

/**
 * `pre-line` keeps the line breaks of the message, and `anywhere` lets long unbroken text such as
 * a path wrap within the dialog.
 */
function Failure({ error }: { error: Error }) {
  const text = useText();
  return (
    <Alert severity="warning">
      {text('crate-picker.not-changed')}
      <Typography sx={{ whiteSpace: 'pre-line', overflowWrap: 'anywhere', marginBlock: 1 }}>
        {explainFailure(error, text)}
      </Typography>
      {text('crate-picker.dead-entries')}
    </Alert>
  );
}
