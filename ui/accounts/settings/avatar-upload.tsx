/*
 * Shows the current or the newly picked picture in a circle and takes a new one by file dialog or
 * by drop. Both ways end in pick, which passes an image on through onPick. The component does not
 * keep the file: the parent has to hand it back as file for the preview to appear.
 */
import PhotoCamera from '@mui/icons-material/PhotoCameraOutlined';
import Box from '@mui/material/Box';
import FormLabel from '@mui/material/FormLabel';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { type ChangeEvent, type DragEvent, useEffect, useMemo, useState } from 'react';
import { pageAddress } from '../../../bridge/page-address';
import { useText } from '../../locales/use-text';

interface Props {
  /** A picture just picked, which is on its way. */
  file: File | undefined;
  /**
   * Goes through pageAddress before it is shown, unlike the preview, whose blob address the
   * browser can use as it is.
   */
  existingAvatar: string | undefined;
  /**
   * Called with files whose type starts with 'image/'. Others are dropped without a call.
   */
  onPick: (file: File) => void;
}

const SIZE = 124;

/** A round place for a picture, filled by a click or by dropping a file on it. */
export function AvatarUpload({ file, existingAvatar, onPick }: Props) {
  const [dragged, setDragged] = useState<'image' | 'other'>();
  const text = useText();
  // An object URL keeps its file in memory until it is revoked, so one is made per file and not
  // per render. The effect below releases it when the file changes or the component unmounts.
  const preview = useMemo(() => file && URL.createObjectURL(file), [file]);
  useEffect(() => () => URL.revokeObjectURL(preview ?? ''), [preview]);
  const picture = preview ?? (existingAvatar && pageAddress(existingAvatar));

  function pick(files: FileList | null) {
    const image = files?.[0];
    // The accept attribute of the input does not bind dropped files, so the type is tested here
    // for both ways. A cancelled dialog leaves no first file and nothing happens.
    if (image?.type.startsWith('image/')) onPick(image);
  }

  function choose({ target }: ChangeEvent<HTMLInputElement>) {
    pick(target.files);
    // So that the same picture can be tried once more.
    target.value = '';
  }

  function dragOver(event: DragEvent) {
    // Without this the browser would not allow a drop here, and the drop event would not fire.
    event.preventDefault();
    // During a drag the browser tells the types but not yet the files. 'image/png' gives 'image',
    // while 'application/pdf' or no item at all gives 'other', which turns the border to the error
    // colour.
    setDragged(event.dataTransfer.items[0]?.type.startsWith('image/') ? 'image' : 'other');
  }

  function drop(event: DragEvent) {
    // Keeps the browser from handling the file itself, such as by opening it.
    event.preventDefault();
    setDragged(undefined);
    pick(event.dataTransfer.files);
  }

  return (
    <Stack sx={{ alignItems: 'center', gap: 1 }}>
      <FormLabel
        onDragOver={dragOver}
        onDragLeave={() => setDragged(undefined)}
        onDrop={drop}
        sx={{
          position: 'relative',
          width: SIZE,
          height: SIZE,
          borderRadius: '50%',
          overflow: 'hidden',
          cursor: 'pointer',
          border: '1px dashed',
          borderColor: dragged === 'other' ? 'error.main' : picture ? 'transparent' : 'grey.500',
          opacity: dragged ? 0.6 : 1,
          '&:focus-within': { outline: '2px solid', outlineColor: 'primary.main', outlineOffset: 2 },
          '&:hover .overlay, &:focus-within .overlay': { opacity: 1 },
        }}
      >
        {picture && <img src={picture} alt="" width={SIZE} height={SIZE} style={{ objectFit: 'cover' }} />}
        <Stack
          className="overlay"
          sx={{
            position: 'absolute',
            inset: 0,
            alignItems: 'center',
            justifyContent: 'center',
            transition: 'opacity 0.2s',
            ...(picture && { opacity: 0, color: 'common.white', bgcolor: 'rgb(0 0 0 / 55%)' }),
          }}
        >
          <PhotoCamera />
          <Typography variant="caption">{text(picture ? 'Update' : 'Upload')}</Typography>
        </Stack>
        <Box
          component="input"
          type="file"
          accept="image/*"
          aria-label={text('Profile picture')}
          onChange={choose}
          sx={{ position: 'absolute', inset: 0, opacity: 0, cursor: 'pointer' }}
        />
      </FormLabel>
      <Stack sx={{ alignItems: 'center' }}>
        <Typography variant="caption">{text("Allowed 'image/*'")}</Typography>
        <Typography variant="caption" color="textSecondary">
          *.png, *.jpeg, *.jpg, *.gif
        </Typography>
      </Stack>
    </Stack>
  );
}
