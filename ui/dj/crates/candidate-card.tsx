/*
 * Draws one candidate track with a checkbox for each crate that may receive it. The card keeps no
 * state: `chosen` comes from the parent, and every click hands a complete new selection to
 * `onChoose`, which the parent has to store and pass back. The crates on offer are worked out
 * first, and both the checkboxes and the button that picks all of them are built from that same
 * list.
 */
import MusicNoteRounded from '@mui/icons-material/MusicNoteRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import Chip from '@mui/material/Chip';
import Paper from '@mui/material/Paper';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { DjAppName } from '../../kit/values/dj-app-name';
import { formatStorage } from '../../kit/values/format-track';
import { useText } from '../../locales/use-text';
import type { ReplacementCandidate } from './candidate-list';
import { canReceive } from './crate-choices';
import type { CrateGroup } from './crate-tree';

interface CandidateCardProps {
  track: ReplacementCandidate;
  groups: readonly CrateGroup[];
  /** The crates that the track shall come into. */
  chosen?: ReadonlySet<number>;
  /**
   * Takes the full set of crates that shall be chosen from now on, not the difference. An empty
   * one clears the choice.
   */
  onChoose: (crateIds: Iterable<number>) => void;
  /** Without it the track cannot be taken off the list. */
  onRemove?: () => void;
}

/** One track with the crates that it can come into. */
export function CandidateCard({ track, groups, chosen = new Set(), onChoose, onRemove }: CandidateCardProps) {
  const text = useText();
  // `fileName` is shown where there is one, otherwise artist and title. Bitrate and size are left
  // out of the caption when they are missing or 0, and the separator goes with them.
  const { title, artist, filePath, fileName, bitrate, fileSize, djAppsData } = track;
  // `flatMap` drops a group by returning an empty list, so a DJ program without a crate that can
  // receive tracks shows no heading. With two groups of which one has no open crate, a single
  // column remains.
  const offered = groups.flatMap(({ djAppSlug, djAppName, crates }) => {
    const open = crates.filter(({ id }) => canReceive(djAppSlug, id));
    return open.length > 0 ? { djAppSlug, djAppName, crates: open } : [];
  });
  // Only ids of offered crates, so picking all can never choose a crate that `canReceive` turned
  // down.
  const allIds = offered.flatMap(({ crates }) => crates.map(({ id }) => id));
  // Builds a new list and leaves the parent's set untouched. With 4 and 7 chosen, a click on 7
  // hands over [4], and a click on 9 hands over [4, 7, 9].
  const toggle = (id: number) =>
    onChoose(chosen.has(id) ? [...chosen].filter((other) => other !== id) : [...chosen, id]);

  return (
    <Paper variant="outlined" sx={{ padding: 1.5 }}>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <MusicNoteRounded fontSize="small" color="disabled" />
        <Box sx={{ flexGrow: 1, minWidth: 0 }}>
          {/* Whole: versions of one song often differ only in their last word. */}
          <Typography title={filePath} sx={{ overflowWrap: 'anywhere' }}>
            {fileName ?? `${artist} - ${title}`}
          </Typography>
          <Typography variant="caption" color="textSecondary">
            {[bitrate && `${bitrate} kbps`, fileSize && formatStorage(fileSize, text)].filter(Boolean).join(' · ')}
          </Typography>
        </Box>
        {chosen.size > 0 && (
          <Chip
            size="small"
            color="success"
            sx={{ flexShrink: 0 }}
            label={text('crate-picker.chosen', { count: chosen.size })}
          />
        )}
        <Button size="small" onClick={() => onChoose(allIds)}>
          {text('crate-picker.all')}
        </Button>
        <Button size="small" onClick={() => onChoose([])}>
          {text('crate-picker.none')}
        </Button>
        {onRemove && (
          <Button size="small" color="error" onClick={onRemove}>
            {text('crate-picker.remove')}
          </Button>
        )}
      </Stack>
      <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fit, minmax(200px, 1fr))', gap: 1, marginTop: 1 }}>
        {offered.map(({ djAppSlug, djAppName, crates }) => {
          // A track that this DJ program has no data for falls back to the empty object, so both
          // counts become 0. The sum is then not above 0, and no marker text is shown.
          const { cueCount = 0, loopCount = 0 } = djAppsData?.find((data) => data.djAppSlug === djAppSlug) ?? {};
          return (
            <div key={djAppSlug}>
              <DjAppName
                slug={djAppSlug}
                name={djAppName}
                details={cueCount + loopCount > 0 && text('crate-picker.markers', { cues: cueCount, loops: loopCount })}
              />
              {crates.map(({ id, name, depth }) => (
                <Box
                  key={id}
                  component="label"
                  sx={{ display: 'flex', alignItems: 'center', paddingInlineStart: depth * 2, cursor: 'pointer' }}
                >
                  <Checkbox size="small" checked={chosen.has(id)} onChange={() => toggle(id)} sx={{ padding: 0.5 }} />
                  <Typography variant="body2" noWrap color={chosen.has(id) ? 'primary' : undefined}>
                    {name}
                  </Typography>
                </Box>
              ))}
            </div>
          );
        })}
      </Box>
    </Paper>
  );
}
