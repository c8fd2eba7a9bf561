/*
 * Draws a table with the files of a card along both sides and the score of each pair where they
 * cross. The groups are put in a map under a key that ignores the order of the two paths, so one
 * group fills both mirrored cells. A cell shows the overall score, keeps the single scores in its
 * title, and takes its colours from a level attribute that the table styles read.
 */
import GraphicEqRounded from '@mui/icons-material/GraphicEqRounded';
import Box from '@mui/material/Box';
import { alpha, type Theme } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import { SIMILAR_SOUND } from '../../common/audio-matches';
import type { ClusterGroupScore, ClusterTrack } from '../../common/duplicates';
import { fileNameFromPath } from '../kit/values/file-path';
import { songName } from '../kit/values/format-track';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { levelOf } from './match-chips';

interface DuplicateScoreMatrixProps {
  tracks: ClusterTrack[];
  groups: ClusterGroupScore[];
}

/** How alike each two files of a card are. */
export function DuplicateScoreMatrix({ tracks, groups }: DuplicateScoreMatrixProps) {
  const text = useText();
  // If two groups name the same pair, the later one wins.
  const pairs = new Map(groups.map((group) => [pairKey(group.track1Path, group.track2Path), group]));
  return (
    <Box sx={{ overflowX: 'auto' }}>
      <Box component="table" sx={table}>
        <thead>
          <tr>
            <th>{text('duplicates.matrix')}</th>
            {tracks.map((track, index) => (
              <th
                key={track.path}
                title={text('duplicates.track-number', { number: index + 1, name: labelOf(track) })}
              >{`#${index + 1}`}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {tracks.map((track, index) => (
            <tr key={track.path}>
              <th title={`${songName(track.metadata, text)}\n${track.path}`}>
                <Typography variant="body2" noWrap>
                  {labelOf(track)}
                </Typography>
                <span>#{index + 1}</span>
              </th>
              {tracks.map(({ path }) =>
                path === track.path ? (
                  <td key={path} data-level="same" title={text('duplicates.same-track')}>
                    —
                  </td>
                ) : (
                  <ScoreCell key={path} pair={pairs.get(pairKey(path, track.path))} />
                ),
              )}
            </tr>
          ))}
        </tbody>
      </Box>
    </Box>
  );
}

/**
 * A pair without a group was not compared. It shows the same dash as the diagonal, but with
 * another title and without a level.
 */
function ScoreCell({ pair }: { pair: ClusterGroupScore | undefined }) {
  const text = useText();
  if (!pair) return <td title={text('duplicates.not-compared')}>—</td>;
  const { confidenceScore, fingerprintScore } = pair;
  const scores: [MessageKey, number | null][] = [
    ['duplicates.score.overall', confidenceScore],
    ['duplicates.score.audio', fingerprintScore],
    ['duplicates.score.artist', pair.artistScore],
    ['duplicates.score.title', pair.titleScore],
    ['duplicates.score.bpm', pair.bpmScore],
  ];
  // Only null is left out. A score of 0 is a result and keeps its line.
  const known = scores.flatMap(([name, score]) => (score === null ? [] : text(name, { score: Math.round(score) })));
  // The level comes from the unrounded score, so two cells that show the same percentage can
  // differ in colour. The icon has a level of its own, from the audio score, and can differ from
  // its cell.
  return (
    <td data-level={levelOf(confidenceScore)} title={known.join('\n')}>
      {Math.round(confidenceScore)}%
      {fingerprintScore !== null && fingerprintScore >= SIMILAR_SOUND && (
        <GraphicEqRounded data-level={levelOf(fingerprintScore)} />
      )}
    </td>
  );
}

/**
 * Sorting makes (b, a) and (a, b) both 'a|b'. The rest parameter is a new array, so sorting in
 * place changes nothing for the caller.
 */
const pairKey = (...paths: [string, string]) => paths.sort().join('|');

/**
 * A bitrate that is missing or 0 adds nothing, otherwise the name reads like 'song.mp3 (320kbps)'.
 */
function labelOf({ path, metadata: { bitrate } }: ClusterTrack): string {
  return fileNameFromPath(path) + (bitrate ? ` (${bitrate}kbps)` : '');
}

/**
 * The backgrounds for high, medium and low name the td, so the icon takes only the text colour of
 * its level. The attribute selectors outweigh the plain '& td', which is why a level's colour
 * beats the secondary one. With a maxWidth of 0 the long file names are cut off instead of
 * widening the first column.
 */
const table = ({ palette }: Theme) => ({
  width: '100%',
  borderCollapse: 'collapse',
  borderStyle: 'hidden',
  fontSize: '0.75rem',
  fontVariantNumeric: 'tabular-nums',
  '& th, & td': { padding: '4px 8px', minWidth: 56, height: 44, border: `1px solid ${palette.divider}` },
  '& td': { textAlign: 'center', color: palette.text.secondary },
  '& th:first-of-type': { width: '40%', minWidth: 200, maxWidth: 0, textAlign: 'end', color: palette.text.secondary },
  '& svg': { display: 'block', margin: 'auto', fontSize: '0.875rem' },
  '& [data-level=same]': { backgroundColor: palette.action.disabledBackground },
  '& td[data-level=high]': { backgroundColor: alpha(palette.success.main, 0.15) },
  '& td[data-level=medium]': { backgroundColor: alpha(palette.warning.main, 0.15) },
  '& td[data-level=low]': { backgroundColor: alpha(palette.grey[500], 0.08) },
  '& [data-level=high]': { color: palette.success.dark },
  '& [data-level=medium]': { color: palette.warning.dark },
});
