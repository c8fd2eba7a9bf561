/*
 * Draws one card of duplicate files: a header, a row for each file and, for cards that are not
 * combined, a matrix of scores that opens on demand. The rows report which button the pointer is
 * on, and the card works out from that which files a click would delete and tints the rows to
 * match. Hiding and unhiding go through a short fade before the action runs.
 */
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Button from '@mui/material/Button';
import Divider from '@mui/material/Divider';
import IconButton from '@mui/material/IconButton';
import { memo, useMemo, useState } from 'react';
import { ExpandIcon } from '../kit/icons/expand-icon';
import { songName } from '../kit/values/format-track';
import { useText } from '../locales/use-text';
import { CardFrame } from './card-frame';
import { type DuplicateCard, findRemovals, listFiles } from './cards';
import { DuplicateScoreMatrix } from './duplicate-score-matrix';
import { DuplicateTrackRow, type RowAction } from './duplicate-track-row';
import { CardMatchChip } from './match-chips';
import type { DuplicateActions } from './use-duplicate-actions';

/** The card has faded before the list closes up. */
const HIDE_DELAY_MS = 250;

interface DuplicateClusterCardProps {
  card: DuplicateCard;
  position: number;
  /** The card is on the list of hidden ones. */
  isHidden: boolean;
  actions: DuplicateActions;
}

/** Files that look like the same track, and what can be done about it. */
export const DuplicateClusterCard = memo(function DuplicateClusterCard(props: DuplicateClusterCardProps) {
  const { card, position, isHidden, actions } = props;
  const text = useText();
  const [isMatrixOpen, setMatrixOpen] = useState(false);
  const [aimedAt, setAimedAt] = useState<RowAction>();
  const [isLeaving, setLeaving] = useState(false);
  // Both results are kept until the card changes. Rows are tinted by object identity, so the files
  // in the removals must be the very objects that are listed here, not copies of them.
  const files = useMemo(() => listFiles(card), [card]);
  const removals = useMemo(() => findRemovals(card), [card]);
  // The heading comes from the first track. A card without tracks, or a track without metadata,
  // falls back to an empty object instead of throwing.
  const { artist, title } = card.tracks[0]?.metadata ?? {};
  const hideLabel = text(isHidden ? 'duplicates.unhide' : 'duplicates.hide');
  // A card without an audioMatchCount counts as combined, and it gets no matrix, even when it has
  // groups.
  const isCombined = card.audioMatchCount === undefined;

  // The card turns inert at once, so a second click cannot start the action again during the fade.
  // The flag is cleared only after the awaited action, or the card would come back while its
  // removal is still under way.
  const hide = () => {
    setLeaving(true);
    setTimeout(async () => {
      await (isHidden ? actions.unhide(card) : actions.hide(card));
      // A card that could not be taken off the list shows again.
      setLeaving(false);
    }, HIDE_DELAY_MS);
  };
  // Aiming at delete on B gives just B. Aiming at keep on A gives the files that the removals list
  // under the path of A, or none if there is no entry.
  const goneWith = ({ action, file }: RowAction) =>
    action === 'delete' ? [file] : (removals.get(file.path) ?? []).map((removal) => removal.file);
  // Undefined while the pointer is on neither button, which leaves the rows without a tint.
  const going = aimedAt && goneWith(aimedAt);

  return (
    <CardFrame component="article" variant="outlined" inert={isLeaving}>
      <header>
        <span className="position">#{position + 1}</span>
        <span className="fact count">{text('duplicates.files', { count: files.length })}</span>
        <CardMatchChip {...card} />
        <h2>{songName({ artist, title }, text)}</h2>
        <IconButton size="small" title={hideLabel} aria-label={hideLabel} onClick={hide}>
          {isHidden ? <VisibilityOutlined /> : <VisibilityOffOutlined />}
        </IconButton>
      </header>
      {files.map((file) => (
        <DuplicateTrackRow
          key={file.path}
          file={file}
          card={card}
          actions={actions}
          canKeep={(removals.get(file.path) ?? []).length > 0}
          canDelete={files.length > 1}
          tint={going?.includes(file) ? 'goes' : file === aimedAt?.file ? 'stays' : undefined}
          onAim={setAimedAt}
        />
      ))}
      {!isCombined && card.groups.length > 0 && (
        <>
          <Divider />
          <Button
            fullWidth
            size="small"
            color="secondary"
            endIcon={<ExpandIcon isOpen={isMatrixOpen} />}
            aria-expanded={isMatrixOpen}
            onClick={() => setMatrixOpen(!isMatrixOpen)}
          >
            {text(isMatrixOpen ? 'duplicates.hide-matrix' : 'duplicates.show-matrix')}
          </Button>
          {isMatrixOpen && (
            <>
              <Divider />
              <DuplicateScoreMatrix tracks={card.tracks} groups={card.groups} />
            </>
          )}
        </>
      )}
    </CardFrame>
  );
});
