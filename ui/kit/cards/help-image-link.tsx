/*
 * Shows a text link in the flow of a sentence and, once it is pressed, a picture in a modal over
 * the window. One boolean of local state drives both: the link sets it, and the picture, itself
 * wrapped in a button, clears it. The picture's height limit is the frame's 90vh less 32px, which
 * is the frame's padding of 16px above and below at the theme's default spacing.
 */
import Box from '@mui/material/Box';
import Link from '@mui/material/Link';
import Modal from '@mui/material/Modal';
import { useState } from 'react';
import { useText } from '../../locales/use-text';

interface HelpImageLinkProps {
  imageSrc: string;
  imageAlt: string;
  linkText?: string;
}

/** A link that shows a picture over the window; a click or Enter on the picture puts it away. */
export function HelpImageLink({ imageSrc, imageAlt, linkText }: HelpImageLinkProps) {
  const text = useText();
  const [isOpen, setIsOpen] = useState(false);
  // Shared by the picture's button and the modal's onClose, so Escape and a click on the backdrop
  // end in the same state.
  const close = () => setIsOpen(false);

  return (
    <>
      <Link
        component="button"
        type="button"
        underline="always"
        onClick={() => setIsOpen(true)}
        sx={{
          font: 'inherit',
          verticalAlign: 'baseline',
          color: 'text.secondary',
          '&:hover': { color: 'primary.main' },
        }}
      >
        {linkText ?? text('show-me-how')}
      </Link>
      <Modal open={isOpen} onClose={close} sx={{ display: 'grid', placeItems: 'center' }}>
        <Box
          sx={{
            maxWidth: '90vw',
            maxHeight: '90vh',
            padding: 2,
            borderRadius: 1,
            bgcolor: 'background.paper',
            boxShadow: 24,
          }}
        >
          <Box
            component="button"
            type="button"
            aria-label={text('close-help-image')}
            onClick={close}
            sx={{ display: 'block', padding: 0, border: 0, background: 'none', cursor: 'pointer' }}
          >
            <Box
              component="img"
              src={imageSrc}
              alt={imageAlt}
              sx={{ display: 'block', maxWidth: '100%', maxHeight: 'calc(90vh - 32px)', borderRadius: 1 }}
            />
          </Box>
        </Box>
      </Modal>
    </>
  );
}
