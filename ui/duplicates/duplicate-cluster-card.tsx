import ExpandLessRounded from '@mui/icons-material/ExpandLessRounded';
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Button from '@mui/material/Button';
import Divider from '@mui/material/Divider';
import IconButton from '@mui/material/IconButton';
import { memo, useEffect, useRef, useState } from 'react';
import { useText } from '../locales/use-text';
import { CardFrame } from './card-frame';
import { type DuplicateCard, findRemovals, listFiles } from './cards';
import { DuplicateScoreMatrix } from './duplicate-score-matrix';
import { DuplicateTrackRow, type RowAction } from './duplicate-track-row';
import { CardMatchChip } from './match-chips';
import type { DuplicateActions } from './use-duplicate-actions';

/** The card is gone a little before the list closes up. */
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
  const { isLeaving, leave } = useLeaving(() => (isHidden ? actions.unhide(card) : actions.hide(card)));
  const files = listFiles(card);
  const { artist, title } = card.tracks[0]?.metadata ?? {};
  const hideLabel = text(isHidden ? 'duplicates.unhide' : 'duplicates.hide');
  const isCombined = card.audioMatchCount === undefined;

  return (
    <CardFrame as="article" variant="outlined" inert={isLeaving}>
      <header>
        <span className="position">#{position + 1}</span>
        <span className="fact count">{text('duplicates.files', { count: files.length })}</span>
        <CardMatchChip {...card} />
        <h2>
          {artist || text('duplicates.unknown-artist')} - {title || text('duplicates.unknown-title')}
        </h2>
        <IconButton size="small" title={hideLabel} aria-label={hideLabel} onClick={leave}>
          {isHidden ? <VisibilityOutlined /> : <VisibilityOffOutlined />}
        </IconButton>
      </header>
      {files.map((file) => (
        <DuplicateTrackRow
          key={file.path}
          file={file}
          tint={tintOf(file.path, aimedAt, card)}
          canKeep={findRemovals(card, file).length > 0}
          canDelete={files.length > 1}
          onAim={setAimedAt}
          onKeep={() => void actions.keep(card, file)}
          onDelete={() => void actions.remove(card, file)}
        />
      ))}
      {!isCombined && card.groups.length > 0 && (
        <>
          <Divider />
          <Button
            fullWidth
            size="small"
            color="secondary"
            endIcon={isMatrixOpen ? <ExpandLessRounded /> : <ExpandMoreRounded />}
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

/** Shows what a click would do before it is done. */
function tintOf(path: string, aimedAt: RowAction | undefined, card: DuplicateCard): 'stays' | 'goes' | undefined {
  if (!aimedAt) return undefined;
  const { action, file } = aimedAt;
  if (path === file.path) return action === 'keep' ? 'stays' : 'goes';
  const isRemoved = action === 'keep' && findRemovals(card, file).some((removal) => removal.file.path === path);
  return isRemoved ? 'goes' : undefined;
}

/** Lets a card fade before it is taken off the list. */
function useLeaving(takeOff: () => Promise<void>) {
  const [isLeaving, setLeaving] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const leave = () => {
    setLeaving(true);
    // When it could not be taken off, it shows again.
    timer.current = setTimeout(() => void takeOff().finally(() => setLeaving(false)), HIDE_DELAY_MS);
  };
  return { isLeaving, leave };
}
