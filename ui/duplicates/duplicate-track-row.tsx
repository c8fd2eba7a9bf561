/*
 * Shows one file of a card with its buttons, its facts and its path. The buttons play the file,
 * show it in its folder, keep it or delete it, and the last two also tell the card when the
 * pointer is on them. The card answers with a tint, for this row and for others that the click
 * would touch. The facts are made from the metadata, with a dash for what is absent.
 */
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import { type ComponentProps, type CSSProperties, memo } from 'react';
import { toCamelotKey } from '../../common/camelot';
import type { ClusterTrack } from '../../common/duplicates';
import { askMain } from '../kit/ask-main';
import { showNotice } from '../kit/notice';
import { CellButton } from '../kit/table/cell-button';
import { formatDuration, formatFileSize, songName } from '../kit/values/format-track';
import { keyTextColor } from '../kit/values/key-text-color';
import { playLibraryTrack } from '../library/tracks/player-track';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { TrackPreviewCell } from '../player/track-preview-cell';
import type { DuplicateCard } from './cards';
import { DjAppDataBadge } from './dj-app-data-badge';
import { FileMatchChip } from './match-chips';
import type { DuplicateActions } from './use-duplicate-actions';

/**
 * Names a button and the row it is in. The card compares the file by identity, so it must be the
 * object that the row was given.
 */
export interface RowAction {
  action: 'keep' | 'delete';
  file: ClusterTrack;
}

interface DuplicateTrackRowProps {
  file: ClusterTrack;
  card: DuplicateCard;
  actions: DuplicateActions;
  /**
   * False when keeping this file would remove no other.
   */
  canKeep: boolean;
  /**
   * False for the last file of a card.
   */
  canDelete: boolean;
  /** What would become of the file with a click where the pointer is. */
  tint: 'stays' | 'goes' | undefined;
  /** The pointer comes to a button that deletes files, or leaves it. */
  onAim: (aim: RowAction | undefined) => void;
}

/** A file of a card. Some cards have hundreds. */
export const DuplicateTrackRow = memo(function DuplicateTrackRow(props: DuplicateTrackRowProps) {
  // The memo pays off only while card, actions and onAim stay the same objects. Then a move of the
  // pointer renders just the rows whose tint changes, which matters with hundreds of them.
  const { file, card, actions, canKeep, canDelete, tint, onAim } = props;
  const text = useText();
  const { trackId, path, metadata } = file;
  const { artist, title, isVolumeOffline = false } = metadata;
  // The main process answers whether it could show the file, and a falsy answer brings up a
  // notice.
  const showFile = async () => {
    const isShown = await askMain('track:openInExplorer', path, trackId);
    if (!isShown) showNotice(text('open-file-explorer.failed'), 'error');
  };
  // Spread onto a button, so that entering sets the aim and leaving clears it. Without the second
  // the tint would stay behind.
  const aim = (action: RowAction['action']) => ({
    onMouseEnter: () => onAim({ action, file }),
    onMouseLeave: () => onAim(undefined),
  });

  return (
    <section data-tint={tint}>
      <div className="names">
        <TrackPreviewCell track={{ id: trackId, isVolumeOffline }} tabIndex={0} onPlay={() => playFile(file)} />
        <span className="song">{songName({ artist, title }, text)}</span>
        <RowButton
          title={text(isVolumeOffline ? 'duplicates.open-offline' : 'duplicates.open')}
          disabled={isVolumeOffline}
          onClick={() => void showFile()}
        >
          <FolderOpenRounded className="cell-icon" />
        </RowButton>
        <RowButton
          title={text('duplicates.keep')}
          disabled={!canKeep}
          onClick={() => void actions.keep(card, file)}
          {...aim('keep')}
        >
          <CheckCircleOutlineRounded className="cell-icon" color={canKeep ? 'success' : 'disabled'} />
        </RowButton>
        <RowButton
          title={text('duplicates.delete')}
          disabled={!canDelete}
          onClick={() => void actions.remove(card, file)}
          {...aim('delete')}
        >
          <DeleteOutlineRounded className="cell-icon" color={canDelete ? 'error' : 'disabled'} />
        </RowButton>
      </div>
      <FileFacts metadata={metadata} />
      <p className="path">{path}</p>
    </section>
  );
});

/** After the first click of a double click, another file may stand there. */
function RowButton({ onClick, ...button }: ComponentProps<typeof CellButton>) {
  // The detail of a click is its place in a run of clicks. A double click sends 1 and then 2, and
  // the 2 is dropped. A press of Enter or Space sends 0 and passes. The onClick is taken out of
  // the props first, or the spread would put the unguarded one back.
  return <CellButton tabIndex={0} onClick={(event) => event.detail < 2 && onClick?.(event)} {...button} />;
}

const NOTHING = '—';

function FileFacts({ metadata }: Pick<ClusterTrack, 'metadata'>) {
  const text = useText();
  const { album, year, genre = [], bpm, key, duration, fileSize, bitrate, djAppsData } = metadata;
  // Stays empty without a key, and then the fact gets a dash and no colour.
  const camelotKey = key && toCamelotKey(key);
  // The values may be undefined, 0 or an empty text, and the dash replaces all three further down.
  // So a bpm of 0 reads as unknown, while 127.6 is rounded to 128.
  const facts: [MessageKey, string | number | undefined][] = [
    ['album', album],
    ['year', year],
    ['genre', genre.join(', ')],
    ['bpm', bpm && Math.round(bpm)],
    ['key', camelotKey],
    ['duration', duration && formatDuration(duration)],
    ['duplicates.size', fileSize && formatFileSize(fileSize, text)],
    ['bitrate', bitrate && `${bitrate}kbps`],
  ];
  return (
    <div className="facts">
      {facts.map(([name, value]) => (
        <span key={name} className="fact" style={name === 'key' && camelotKey ? markedAs(camelotKey) : undefined}>
          {text('duplicates.fact', { name: text(name), value: value || NOTHING })}
        </span>
      ))}
      <FileMatchChip score={metadata.bestFingerprintScore} />
      {djAppsData && <DjAppDataBadge programs={djAppsData} size={14} />}
    </div>
  );
}

/**
 * The border takes the colour of the text through currentColor, so the two cannot drift apart.
 */
function markedAs(key: string): CSSProperties {
  return { color: keyTextColor(key), borderColor: 'currentColor', fontWeight: 'bold' };
}

/**
 * The player takes a list of artists, so the single text is wrapped, and a file without an artist
 * gets an empty list instead of one with undefined in it.
 */
function playFile({ trackId, path, metadata }: ClusterTrack): void {
  const { artist, title, duration, bpm, key } = metadata;
  const tags = { artist: artist ? [artist] : [], title, duration, bpm, key };
  playLibraryTrack({ id: trackId, filePath: path, isMissing: false, tags });
}
