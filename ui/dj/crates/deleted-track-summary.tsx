/*
 * Shows the track that is about to go, with its name, a link to its file and a line of known
 * facts, and below it the crates of each group, with those that hold the track set apart. No state
 * is kept: what is on screen is worked out from the props on each render, so the warning marks
 * vanish as soon as the parent passes a replaced set with the crate's id. The one action is the
 * file link, which asks the main process to show the file.
 */
import AudioFileRounded from '@mui/icons-material/AudioFileRounded';
import FolderRounded from '@mui/icons-material/FolderRounded';
import WarningAmberRounded from '@mui/icons-material/WarningAmberRounded';
import Box from '@mui/material/Box';
import Link from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import { DjAppName } from '../../kit/values/dj-app-name';
import { fileNameFromPath } from '../../kit/values/file-path';
import { formatDuration, formatStorage, songName } from '../../kit/values/format-track';
import { useText } from '../../locales/use-text';
import type { CrateGroup } from './crate-tree';

export interface DeletedTrackFacts {
  id: number;
  title?: string;
  /** All of them, joined by ", ". */
  artist?: string;
  /**
   * Also stands in for a missing fileName: the link then takes its label from this path.
   */
  filePath: string;
  fileName?: string;
  bpm?: number;
  key?: string;
  /** Seconds. */
  duration?: number;
  bitrate?: number;
  /** Bytes. */
  fileSize?: number;
}

interface DeletedTrackSummaryProps {
  track: DeletedTrackFacts;
  /** How many files are being deleted together. */
  count: number;
  /**
   * Drawn in the order given. Nesting shows only in the indent, 3 + depth * 2 spacing units (7 at
   * depth 2), so a parent has to come before its children to read as a tree. A group with the slug
   * 'djay' gets a read-only note and no warning marks, whatever replaced holds.
   */
  groups: readonly CrateGroup[];
  /** Crates that something was chosen for. */
  replaced: ReadonlySet<number>;
}

/** What is about to be deleted, and the crates that it stands in. */
export function DeletedTrackSummary({ track, count, groups, replaced }: DeletedTrackSummaryProps) {
  const text = useText();
  const { title, artist, filePath, bpm, key, duration, bitrate, fileSize } = track;
  // Each entry is a text or a falsy value, and the falsy ones are filtered out before joining, so
  // a missing fact leaves no stray separator. A 0 counts as missing too: bpm 128, no key, duration
  // 0 and bitrate 320 give "128 BPM · 320 kbps".
  const facts = [
    bpm && `${bpm} BPM`,
    key,
    duration && formatDuration(duration),
    bitrate && `${bitrate} kbps`,
    fileSize && formatStorage(fileSize, text),
  ];
  const showFile = async () => {
    // A falsy answer counts as failure and brings up the notice. Success needs no word here.
    if (!(await askMain('track:openInExplorer', filePath))) showNotice(text('open-file-explorer.failed'), 'error');
  };
  // Serves only the number in the heading: groups with 2 and 1 such crates give 3. The list below
  // still runs over all groups, so crates without the track stay visible, greyed out.
  const memberships = groups.flatMap(({ crates }) => crates.filter(({ containsDeletedTrack }) => containsDeletedTrack));

  return (
    <Stack spacing={1} sx={{ minWidth: 0 }}>
      <Typography variant="caption" color="textSecondary">
        {text('crate-picker.deleted', { count })}
      </Typography>
      <Typography sx={{ fontWeight: 'bold', overflowWrap: 'anywhere' }}>{songName({ artist, title }, text)}</Typography>
      <Link
        component="button"
        variant="body2"
        title={filePath}
        onClick={() => void showFile()}
        sx={{ display: 'flex', gap: 0.5, alignItems: 'center', textAlign: 'start', overflowWrap: 'anywhere' }}
      >
        <AudioFileRounded fontSize="inherit" />
        {track.fileName ?? fileNameFromPath(filePath)}
      </Link>
      <Typography variant="caption" color="textSecondary">
        {facts.filter(Boolean).join(' · ')}
      </Typography>
      <Typography variant="subtitle2" component="h3" sx={{ paddingTop: 1 }}>
        {text('crate-picker.in-crates', { count: memberships.length })}
      </Typography>
      {groups.map(({ djAppSlug, djAppName, crates }) => (
        <div key={djAppSlug}>
          <DjAppName slug={djAppSlug} name={djAppName} />
          {djAppSlug === 'djay' && (
            <Typography variant="caption" color="textSecondary" sx={{ paddingInlineStart: 3 }}>
              {text('crate-picker.read-only')}
            </Typography>
          )}
          {crates.map(({ id, name, depth, containsDeletedTrack }) => (
            <Box key={id} sx={{ display: 'flex', alignItems: 'center', gap: 0.5, paddingInlineStart: 3 + depth * 2 }}>
              <FolderRounded sx={{ fontSize: 16, color: containsDeletedTrack ? 'text.secondary' : 'text.disabled' }} />
              <Typography variant="body2" color={containsDeletedTrack ? undefined : 'textDisabled'}>
                {name}
              </Typography>
              {containsDeletedTrack && djAppSlug !== 'djay' && !replaced.has(id) && (
                <WarningAmberRounded
                  color="warning"
                  fontSize="inherit"
                  titleAccess={text('crate-picker.not-replaced')}
                />
              )}
            </Box>
          ))}
        </div>
      ))}
    </Stack>
  );
}
