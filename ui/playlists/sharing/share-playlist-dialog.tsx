/*
 * A button and its dialog for putting a playlist on a public page. The usePublishing hook holds
 * the record, the address, the edited details and the current state, and the dialog draws them and
 * calls the hook's actions. The fields open once there is a record, and the address can be copied
 * or viewed once it is known. Leaving the dialog goes through saving, except after the playlist
 * has been taken off the page.
 */
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import OpenInNewRounded from '@mui/icons-material/OpenInNewRounded';
import ShareRounded from '@mui/icons-material/ShareRounded';
import Alert from '@mui/material/Alert';
import Button, { type ButtonProps } from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { hasHostedCloud } from '../../config/build-settings';
import { TryAgain } from '../../kit/answers/try-again';
import { showNotice } from '../../kit/notice';
import { isWebAddress, openExternalUrl } from '../../kit/open-external-url';
import { useText } from '../../locales/use-text';
import { toShareSourceType } from '../user-playlists';
import { DescriptionField, TitleField } from './detail-fields';
import type { SharedPlaylistProps } from './edit-playlist-details-dialog';
import { usePublishing } from './use-publishing';

/**
 * Other button props are passed through. They come after the own onClick, so a caller that gives
 * one replaces the opening of the dialog. The disabled state is set after them and keeps a refusal
 * in force.
 */
export function SharePlaylistButton({
  playlist,
  sourceType,
  cover,
  disabled,
  ...button
}: SharedPlaylistProps & ButtonProps) {
  const text = useText();
  const [isOpen, setOpen] = useState(false);
  if (!toShareSourceType(sourceType)) return null;
  // Why sharing is impossible, as the key of the tooltip's text. The missing cloud is named first,
  // even when the playlist is empty too.
  const refusal = !hasHostedCloud
    ? 'share.needs-cloud'
    : playlist.tracks.length === 0
      ? 'share.no-tracks-hint'
      : undefined;
  // The span is needed for the tooltip: a disabled button fires no pointer events, and the reason
  // for a refusal would never appear.
  return (
    <>
      <Tooltip title={text(refusal ?? 'share.hint')}>
        <span>
          <Button
            variant="outlined"
            startIcon={<ShareRounded />}
            onClick={() => setOpen(true)}
            {...button}
            disabled={disabled || refusal !== undefined}
          >
            {text('share')}
          </Button>
        </span>
      </Tooltip>
      {isOpen && (
        <SharePlaylistDialog onClose={() => setOpen(false)} playlist={playlist} sourceType={sourceType} cover={cover} />
      )}
    </>
  );
}

interface SharePlaylistDialogProps extends SharedPlaylistProps {
  onClose: () => void;
}

/** Puts a playlist on a page that everybody can open, and names it there. */
function SharePlaylistDialog({ onClose, ...shared }: SharePlaylistDialogProps) {
  const text = useText();
  const publishing = usePublishing(shared);
  const { record, publicUrl, details, setDetails, isTitleMissing, state, error, publishAgain, save, unshare } =
    publishing;
  // One action at a time: during publishing, saving or unsharing the buttons at the bottom are
  // disabled and the dialog does not close.
  const isBusy = state !== 'idle';
  // Serves the button and the dialog's own closing alike. Saving is awaited first, so the dialog
  // is still there while it runs. With the title missing it stays open.
  const done = async () => {
    if (isBusy) return;
    await save();
    // The description would be lost as well.
    if (!isTitleMissing) onClose();
  };

  // Escape and a click outside also save, so there is no way here to discard what was typed.
  return (
    <Dialog open fullWidth maxWidth="sm" onClose={() => void done()}>
      <DialogTitle>{text('share.title')}</DialogTitle>
      <DialogContent>
        <Stack sx={{ gap: 2 }}>
          <Status playlist={shared.playlist} state={state} publicUrl={publicUrl} />
          <TitleField details={details} onChange={setDetails} disabled={!record} />
          <DescriptionField
            details={details}
            onChange={setDetails}
            disabled={!record}
            minRows={2}
            maxRows={5}
            label={text('share.description')}
          />
          <PublicAddress url={publicUrl} isComing={state === 'publishing'} />
          {error && (
            <Alert severity="error" action={!publicUrl && !isBusy && <TryAgain onClick={publishAgain} />}>
              {error}
            </Alert>
          )}
        </Stack>
      </DialogContent>
      <DialogActions>
        {publicUrl && (
          <Button
            size="small"
            color="error"
            disabled={isBusy}
            loading={state === 'unsharing'}
            loadingPosition="start"
            onClick={async () => {
              // Closes directly, without the saving in done, as the page is no longer public. If
              // unsharing does not succeed, the dialog stays open.
              if (await unshare()) onClose();
            }}
            sx={{ marginInlineEnd: 'auto' }}
          >
            {text(state === 'unsharing' ? 'share.unsharing' : 'share.unshare')}
          </Button>
        )}
        <Button size="small" variant="contained" disabled={isBusy} onClick={() => void done()}>
          {text('done')}
        </Button>
      </DialogActions>
    </Dialog>
  );
}

interface StatusProps extends Pick<SharedPlaylistProps, 'playlist'> {
  /**
   * Taken from the hook so that the two cannot drift apart. The state is also part of a text key
   * below, so a further working state needs a text of its own.
   */
  state: ReturnType<typeof usePublishing>['state'];
  publicUrl: string | undefined;
}

function Status({ playlist, state, publicUrl }: StatusProps) {
  const text = useText();
  // Just the host is shown, without scheme and path. The check comes first because the URL
  // constructor throws on an address it cannot parse.
  const host = publicUrl && URL.canParse(publicUrl) ? new URL(publicUrl).host : '';
  // Unsharing is left out: its own button shows that progress, and this line goes on telling that
  // the playlist is live as long as there is an address.
  const isWorking = state === 'publishing' || state === 'saving';
  // It was not published, and why stands below.
  if (!isWorking && !publicUrl) return null;
  return (
    <Stack direction="row" role="status" sx={{ alignItems: 'center', gap: 1, minHeight: 24 }}>
      {isWorking && <CircularProgress size={16} />}
      <Typography variant="body2" sx={{ color: 'text.secondary' }}>
        {isWorking ? text(`share.${state}`) : text('share.live', { count: playlist.tracks.length, host })}
      </Typography>
    </Stack>
  );
}

/**
 * The address stands in a read-only field with ways to copy and view it. Before it is known the
 * field is disabled, and the placeholder appears only while publishing goes on.
 */
function PublicAddress({ url, isComing }: { url: string | undefined; isComing: boolean }) {
  const text = useText();
  // Both copy buttons use this. Neither can be clicked without an address, so the empty fallback
  // only satisfies the type.
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(url ?? '');
      showNotice(text('share.copied'), 'success');
    } catch {
      // The browser may refuse. The address can still be selected.
      showNotice(text('share.not-copied'), 'warning');
    }
  };
  // The address comes from outside this component, so it is opened only if it passes as a web
  // address. Otherwise a notice says that it was not opened.
  const view = () => {
    if (url && isWebAddress(url)) openExternalUrl(url);
    else showNotice(text('share.not-opened'), 'warning');
  };
  // The label is kept shrunk because a label resting inside an empty field would hide the
  // placeholder.
  return (
    <>
      <TextField
        label={text('share.url')}
        value={url ?? ''}
        placeholder={isComing ? text('share.url.placeholder') : undefined}
        disabled={!url}
        slotProps={{
          inputLabel: { shrink: true },
          input: {
            readOnly: true,
            endAdornment: (
              <InputAdornment position="end">
                <IconButton edge="end" size="small" disabled={!url} aria-label={text('share.copy')} onClick={copy}>
                  <ContentCopyRounded fontSize="small" />
                </IconButton>
              </InputAdornment>
            ),
          },
        }}
      />
      {url && (
        <Stack direction="row" sx={{ gap: 1 }}>
          <Button size="small" variant="outlined" startIcon={<OpenInNewRounded />} onClick={view}>
            {text('share.view')}
          </Button>
          <Button size="small" variant="outlined" startIcon={<ContentCopyRounded />} onClick={copy}>
            {text('share.copy')}
          </Button>
        </Stack>
      )}
    </>
  );
}
