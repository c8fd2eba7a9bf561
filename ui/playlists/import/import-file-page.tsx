/*
 * Lets the user choose or drop playlist files, and hands the first one to the parser and the
 * result to the preview. Both ways in end in `choose`, which either refuses the whole selection or
 * starts the reading. Messages about folders, endings and further files are drawn from the state
 * that it sets.
 */
import UploadFileRounded from '@mui/icons-material/UploadFileRounded';
import Alert from '@mui/material/Alert';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import { type DragEvent, useState } from 'react';
import { useText } from '../../locales/use-text';
import { ImportPreview } from './import-preview';
import { parsePlaylistFile } from './parse-playlist';
import { usePlaylistImport } from './use-playlist-import';

/**
 * Lower case with the dot, the form in which `endingOf` answers. The chooser's filter uses the
 * same list, but dropped files pass it by, so `choose` checks again.
 */
const ENDINGS = ['.m3u', '.m3u8', '.csv', '.txt'];

/** Reads a playlist that another program has written. */
export default function ImportFilePage() {
  const text = useText();
  const playlist = usePlaylistImport('file');
  const [files, setFiles] = useState<string[]>([]);
  const [unsupported, setUnsupported] = useState<string[]>([]);
  const [folder, setFolder] = useState<string>();
  const [isDragging, setDragging] = useState(false);

  const choose = (chosen: File[]) => {
    // One wrong file refuses the whole selection. The set names each ending once: two .mp3 files
    // give a single message.
    const refused = [...new Set(chosen.map(endingOf).filter((ending) => !ENDINGS.includes(ending)))];
    const [first] = chosen;
    setFolder(undefined);
    setUnsupported(refused);
    setFiles(refused.length > 0 ? [] : chosen.map(({ name }) => name));
    // Songs of an earlier file must not stay in the preview beside an error or an empty selection.
    if (refused.length > 0 || !first) playlist.clear();
    else void playlist.read(() => parsePlaylistFile(first));
  };
  const drop = (event: DragEvent) => {
    // Otherwise the browser would open the dropped file in place of the app.
    event.preventDefault();
    setDragging(false);
    // The entries have to be asked for during the event, as its data is gone afterwards. Dragged
    // things that are not files give null.
    const entries = [...event.dataTransfer.items].map((item) => item.webkitGetAsEntry());
    const droppedFolder = entries.find((entry) => entry?.isDirectory);
    // A folder refuses everything dropped with it; the empty selection also clears the preview.
    choose(droppedFolder ? [] : [...event.dataTransfer.files]);
    // Has to come after `choose`, which resets the folder.
    setFolder(droppedFolder?.name);
  };

  return (
    // A file that falls beside the frame is meant for it too.
    <Stack
      sx={{ flexGrow: 1, minHeight: 0, gap: 2 }}
      onDragOver={(event) => {
        // Without this, the browser allows no drop here.
        event.preventDefault();
        setDragging(true);
      }}
      onDragLeave={({ currentTarget, relatedTarget }) =>
        setDragging(currentTarget.contains(relatedTarget as Node | null))
      }
      onDrop={drop}
    >
      {/* Right below the title, as on other pages. */}
      <Typography variant="body2" sx={{ marginTop: -2, color: 'text.secondary' }}>
        {text('import-file.explanation')}
      </Typography>
      <DropArea data-dragging={isDragging || undefined}>
        <UploadFileRounded color="primary" sx={{ fontSize: 40 }} />
        <Typography variant="h5" component="span">
          {text('import-file.drop')}
        </Typography>
        <Typography variant="body2" component="span" sx={{ color: 'text.secondary' }}>
          {text('import-file.formats')}
        </Typography>
        <Typography variant="body2" component="span" sx={{ color: 'text.secondary' }}>
          {text('import-file.size')}
        </Typography>
        <input
          type="file"
          multiple
          accept={ENDINGS.join(',')}
          aria-label={text('import-file.choose')}
          onChange={({ currentTarget }) => {
            // Copied into an array first, because emptying the input below also empties its file
            // list.
            choose([...(currentTarget.files ?? [])]);
            // The same file can be chosen again after it was changed.
            currentTarget.value = '';
          }}
        />
      </DropArea>
      {folder && <Alert severity="error">{text('import-file.folder', { name: folder })}</Alert>}
      {unsupported.map((ending) => (
        <Alert key={ending} severity="error">
          {text('import-file.unsupported', { ending })}
        </Alert>
      ))}
      {files.length > 0 && (
        <Stack direction="row" sx={{ flexWrap: 'wrap', alignItems: 'center', gap: 1 }}>
          <Typography variant="body2">{text('import-file.selected')}</Typography>
          {files.map((name, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: files of different folders can have the same name
            <Chip key={index} size="small" label={name} color={index === 0 ? 'primary' : 'default'} />
          ))}
        </Stack>
      )}
      {files.length > 1 && <Alert severity="info">{text('import-file.one-read', { name: files[0] ?? '' })}</Alert>}
      <ImportPreview playlist={playlist} />
    </Stack>
  );
}

/**
 * "Set.M3U8" gives ".m3u8". A name without a dot is taken whole, so "README" gives ".readme" and
 * is refused.
 */
const endingOf = ({ name }: File) => `.${name.split('.').at(-1)?.toLowerCase()}`;

/** A label, so that a click anywhere in it opens the chooser. */
const DropArea = styled('label')(({ theme: { palette } }) => ({
  flexShrink: 0,
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  gap: 4,
  padding: 24,
  border: `2px dashed ${palette.divider}`,
  borderRadius: 8,
  textAlign: 'center',
  cursor: 'pointer',
  '&:hover, &:focus-within, &[data-dragging]': {
    borderColor: palette.primary.main,
    backgroundColor: palette.action.hover,
  },
  '& > input': { position: 'absolute', width: 1, height: 1, opacity: 0 },
}));
