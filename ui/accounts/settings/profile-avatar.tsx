/*
 * Shows the user's picture in a circle, or the first letter of the name when there is none, and
 * lets it be replaced while editing. The camera button clicks a hidden file input through a ref,
 * the input's change event hands the first file to change, and that uploads it. The new picture is
 * not set here: it appears once the user prop carries it.
 */
import PhotoCamera from '@mui/icons-material/PhotoCameraOutlined';
import Avatar from '@mui/material/Avatar';
import Badge from '@mui/material/Badge';
import IconButton from '@mui/material/IconButton';
import { useRef } from 'react';
import { pageAddress } from '../../../bridge/page-address';
import { useText } from '../../locales/use-text';
import { errorForLog } from '../auth-errors';
import { useNotice } from '../use-notice';
import type { UserProfile } from '../user-profile';
import { uploadAvatar } from './avatar';

export function ProfileAvatar({ user, isEditing }: { user: UserProfile; isEditing: boolean }) {
  const chooser = useRef<HTMLInputElement>(null);
  const notify = useNotice('bottom');
  const text = useText();
  // The avatar comes before the image, which is used only when avatar is null or undefined.
  const picture = user.avatar ?? user.image;

  async function change(photo: File | undefined) {
    // Leaves without an upload when the change event brings no file.
    if (!photo) return;
    try {
      await uploadAvatar(photo);
    } catch (error) {
      // Failures end here, since the input's handler discards the promise and nothing else would
      // report them.
      console.error('Upload error:', errorForLog(error));
      notify('Failed to upload avatar', 'error');
    }
  }

  return (
    <Badge
      overlap="circular"
      anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}
      sx={{ alignSelf: 'flex-start' }}
      badgeContent={
        isEditing && (
          <IconButton
            aria-label={text('Profile picture')}
            onClick={() => chooser.current?.click()}
            sx={{ bgcolor: 'background.paper', border: 1, borderColor: 'divider' }}
          >
            <PhotoCamera fontSize="small" />
          </IconButton>
        )
      }
    >
      <Avatar src={picture && pageAddress(picture)} alt="" sx={{ width: 120, height: 120, fontSize: '3rem' }}>
        {user.name.charAt(0).toUpperCase()}
      </Avatar>
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        hidden
        onChange={(event) => void change(event.target.files?.[0])}
      />
    </Badge>
  );
}
