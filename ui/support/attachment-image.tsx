/*
 * Fetches the picture of a message, shows it as a thumbnail and opens it larger in a dialog. The
 * hook below turns the fetched data into an object URL and owns it; both image elements use that
 * one URL.
 */
import ButtonBase from '@mui/material/ButtonBase';
import Dialog from '@mui/material/Dialog';
import { useEffect, useState } from 'react';
import { useText } from '../locales/use-text';
import { fetchAttachedImage } from './support-cloud';

/** A picture that came with a message, small until it is clicked. Without it the message still says what it says. */
export function AttachmentImage({ ticketId, messageId }: { ticketId: string; messageId: string }) {
  const text = useText();
  const address = useAttachedImage(ticketId, messageId);
  const [isEnlarged, setEnlarged] = useState(false);
  // No address means that the picture is still loading or could not be fetched. Both look the
  // same: nothing is drawn.
  if (!address) return null;
  const close = () => setEnlarged(false);
  return (
    <>
      <ButtonBase onClick={() => setEnlarged(true)} sx={{ alignSelf: 'start', marginTop: 1, borderRadius: 1 }}>
        <img
          src={address}
          alt={text('support.attachment')}
          style={{ display: 'block', maxWidth: 360, maxHeight: 240, borderRadius: 'inherit' }}
        />
      </ButtonBase>
      <Dialog
        open={isEnlarged}
        onClose={close}
        maxWidth={false}
        aria-label={text('support.attachment')}
        slotProps={{ paper: { sx: { margin: 0, background: 'none', boxShadow: 'none' } } }}
      >
        <ButtonBase onClick={close}>
          <img
            src={address}
            alt={text('support.attachment')}
            style={{ display: 'block', maxWidth: '90vw', maxHeight: '90vh' }}
          />
        </ButtonBase>
      </Dialog>
    </>
  );
}

/** The address lasts as long as the message is shown: the browser would keep the picture for ever. */
function useAttachedImage(ticketId: string, messageId: string): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    let isGone = false;
    let own: string | undefined;
    const show = (image: Blob) => {
      // The fetch is not cancelled, so it may answer after the clean-up. Creating no URL then
      // matters, because nobody would be left to revoke it.
      if (isGone) return;
      // Kept in the closure of this run, so its clean-up revokes exactly the URL that it made.
      own = URL.createObjectURL(image);
      setAddress(own);
    };
    fetchAttachedImage(ticketId, messageId).then(show, (error) => console.warn('[Support] No attached image:', error));
    return () => {
      isGone = true;
      if (own) URL.revokeObjectURL(own);
      // Without this, a change of message would go on showing the revoked address of the previous
      // picture.
      setAddress(undefined);
    };
  }, [ticketId, messageId]);
  return address;
}
