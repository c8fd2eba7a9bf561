/*
 * A button and its dialog for changing the title and description of a playlist. On opening, the
 * dialog first obtains a saved record: from the cloud by importing the playlist, or from the
 * playlist itself in a build without cloud. The fields are filled from that record, and saving
 * sends just the differences to it. After that the open playlist is updated in the store. Loading
 * has to succeed before anything can be edited or saved.
 */
import EditOutlined from '@mui/icons-material/EditOutlined';
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { hasHostedCloud } from '../../config/build-settings';
import { TryAgain } from '../../kit/answers/try-again';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import type { UniversalPlaylist } from '../playlist';
import {
  importUserPlaylist,
  toShareSourceType,
  toUpload,
  type UserPlaylist,
  updateUserPlaylist,
} from '../user-playlists';
import { DescriptionField, TitleField } from './detail-fields';
import { detailChanges, detailsOf, type PlaylistDetails, showDetails } from './playlist-details';

export interface SharedPlaylistProps {
  playlist: UniversalPlaylist;
  /** Where it comes from, by any word that `toShareSourceType` knows. What is not the user's to share has no button. */
  sourceType: string;
  cover?: string;
}

export function EditPlaylistDetailsButton(props: SharedPlaylistProps) {
  const text = useText();
  const [isOpen, setOpen] = useState(false);
  if (!toShareSourceType(props.sourceType)) return null;
  // The dialog is mounted only while open, so each opening starts with empty state and loads
  // again.
  return (
    <>
      <Tooltip title={text('playlist-details.hint')}>
        <IconButton size="small" aria-label={text('playlist-details.edit')} onClick={() => setOpen(true)}>
          <EditOutlined fontSize="small" />
        </IconButton>
      </Tooltip>
      {isOpen && <EditPlaylistDetailsDialog onClose={() => setOpen(false)} {...props} />}
    </>
  );
}

interface EditPlaylistDetailsDialogProps extends SharedPlaylistProps {
  onClose: () => void;
}

/** Changes title and description of a playlist, here and where it is shared. */
function EditPlaylistDetailsDialog({ onClose, playlist, sourceType, cover }: EditPlaylistDetailsDialogProps) {
  const text = useText();
  // The record as last loaded, against which changes are measured. It has an id only when it came
  // from the cloud, and save goes by that.
  const [saved, setSaved] = useState<Pick<UserPlaylist, 'title' | 'description'> & { id?: string }>();
  const [details, setDetails] = useState<PlaylistDetails>({ title: '', description: '' });
  const [error, setError] = useState<string>();
  const [attempt, setAttempt] = useState(1);
  const [isSaving, setSaving] = useState(false);
  // Loading is neither a result nor an error yet. A failed save leaves the record in place, so it
  // does not bring the spinner back.
  const isLoading = !saved && !error;
  const isBusy = isSaving || isLoading;

  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each attempt, with what the playlist is when the dialog opens
  useEffect(() => {
    // Set by the cleanup, on closing and before another attempt. An answer that arrives later is
    // then dropped instead of overwriting newer state.
    let isClosed = false;
    const load = async () => {
      const uploadType = toShareSourceType(sourceType);
      if (!uploadType) return setError(text('playlist-details.not-editable'));
      if (!playlist.id) return setError(text('playlist-details.no-id'));
      try {
        // With the cloud, opening the dialog already uploads the playlist, since an update needs
        // the id of a record there. Title and description are then taken from the answer, not from
        // the open playlist.
        const record = hasHostedCloud
          ? await importUserPlaylist(toUpload(playlist, uploadType, cover))
          : { title: playlist.name, description: playlist.description };
        if (isClosed) return;
        setSaved(record);
        setDetails(detailsOf(record));
      } catch (failure) {
        // The general message steps in when the failure has no explanation of its own.
        if (!isClosed) setError(explainFailure(failure as Error, text) || text('playlist-details.not-loaded'));
      }
    };
    void load();
    return () => {
      isClosed = true;
    };
  }, [attempt]);
  // Clearing the error makes isLoading true again, and the raised number, such as 1 to 2, is what
  // runs the effect anew.
  const loadAgain = () => {
    setError(undefined);
    setAttempt(attempt + 1);
  };

  const save = async () => {
    if (!saved) return;
    // The record stays, so the fields remain open for a correction and the alert offers no new
    // loading.
    if (!details.title.trim()) return setError(text('playlist-details.title-empty'));
    // Compared after trimming: "Mix " against a saved "Mix" is no change, and the dialog closes
    // without a request.
    const changes = detailChanges(details, saved);
    if (!changes) return onClose();
    setSaving(true);
    setError(undefined);
    try {
      // Without an id the changes are simply laid over the loaded record. An emptied description
      // is null there, which detailsOf turns back into an empty text for the field.
      const record = saved.id ? await updateUserPlaylist(saved.id, changes) : { ...saved, ...changes };
      // The open playlist takes the new details only after the update has succeeded, so a failed
      // save leaves it as it was.
      showDetails(playlist.id, detailsOf(record));
      showNotice(text('playlist-details.saved'), 'success');
      onClose();
    } catch (failure) {
      const message = explainFailure(failure as Error, text) || text('playlist-details.not-saved');
      setError(message);
      showNotice(message, 'error');
      // Needed on failure only, to free the buttons for another try. After a success the dialog is
      // gone.
      setSaving(false);
    }
  };

  // While loading or saving, Escape and a click outside do nothing, just as the cancel button is
  // disabled.
  return (
    <Dialog open fullWidth maxWidth="sm" onClose={isBusy ? undefined : onClose}>
      <DialogTitle>{text('playlist-details.dialog')}</DialogTitle>
      <DialogContent>
        <Stack sx={{ gap: 2 }}>
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {text(hasHostedCloud ? 'playlist-details.explanation' : 'playlist-details.explanation-here')}
          </Typography>
          {isLoading ? (
            <Stack
              role="status"
              aria-label={text('playlist-details.loading')}
              sx={{ alignItems: 'center', padding: 3 }}
            >
              <CircularProgress />
            </Stack>
          ) : (
            <>
              <TitleField details={details} onChange={setDetails} disabled={!saved} autoFocus />
              <DescriptionField
                details={details}
                onChange={setDetails}
                disabled={!saved}
                minRows={3}
                maxRows={8}
                label={text('playlist-details.description')}
                placeholder={text('playlist-details.description.placeholder')}
              />
            </>
          )}
          {error && (
            <Alert severity="error" action={!saved && <TryAgain onClick={loadAgain} />}>
              {error}
            </Alert>
          )}
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button size="small" color="secondary" disabled={isBusy} onClick={onClose}>
          {text('cancel')}
        </Button>
        <Button
          size="small"
          variant="contained"
          disabled={isBusy || !saved}
          loading={isSaving}
          loadingPosition="start"
          onClick={() => void save()}
        >
          {text(isSaving ? 'playlist-details.saving' : 'save')}
        </Button>
      </DialogActions>
    </Dialog>
  );
}
