/*
 * Draws a column with a heading, scrolling content and a fixed footer at the place that the store
 * gives in `panelBounds`. It holds no state of its own: it is open for as long as it is rendered,
 * and closing only calls `onClose`. The global styles that clear the narrow strip come and go with
 * it.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import Box from '@mui/material/Box';
import GlobalStyles from '@mui/material/GlobalStyles';
import IconButton from '@mui/material/IconButton';
import Modal from '@mui/material/Modal';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { useText } from '../../locales/use-text';
import { useDjPoolStore } from '../store/dj-pool-store';

interface PanelFrameProps {
  label: string;
  testId: string;
  /**
   * Called by the close button and, unless `ignoresEscape` is set, by the Escape key. The parent
   * has to stop rendering the frame; it does not go away by itself.
   */
  onClose: () => void;
  /** The Escape key closes nothing that would be lost. */
  ignoresEscape?: boolean;
  /** Stays in sight below what scrolls. */
  footer: ReactNode;
  children: ReactNode;
}

/** What would cover buttons and headings in so narrow a window. */
const OUT_OF_THE_WAY = {
  '.notistack-SnackbarContainer': { marginBottom: '88px' },
  // The developers' query tools.
  '.tsqd-transitions-container > .tsqd-open-btn-container': { display: 'none' },
};

/** Fills the strip beside a shown site. Nothing behind it can be reached. */
export function PanelFrame({ label, testId, onClose, ignoresEscape, footer, children }: PanelFrameProps) {
  const text = useText();
  // Undefined until the bounds are known; the box then gets no position or size from here. They
  // are set through `style` and not `sx`, so that new bounds do not make a new CSS class each
  // time.
  const bounds = useDjPoolStore(({ poolView }) => poolView.panelBounds);
  // Without a backdrop there is none to click, which leaves Escape as the one thing that makes the
  // modal call `onClose`. Passing undefined therefore switches off that key, while the button goes
  // on working.
  return (
    <Modal open hideBackdrop onClose={ignoresEscape ? undefined : onClose}>
      <Box
        role="region"
        aria-label={label}
        data-testid={testId}
        sx={{
          position: 'fixed',
          display: 'flex',
          flexDirection: 'column',
          backgroundColor: 'background.paper',
          outline: 'none',
        }}
        style={{ left: bounds?.x, top: bounds?.y, width: bounds?.width, height: bounds?.height }}
      >
        <Stack
          direction="row"
          sx={{ alignItems: 'center', padding: 1, paddingInlineStart: 2.5, borderBottom: 1, borderColor: 'divider' }}
        >
          <Typography variant="overline" sx={{ flexGrow: 1, fontWeight: 700, letterSpacing: '0.12em' }}>
            Harbenlow
          </Typography>
          <IconButton
            size="small"
            aria-label={text('pools.close-site')}
            data-testid="pool-view-chrome-close"
            onClick={onClose}
          >
            <CloseRounded fontSize="small" />
          </IconButton>
        </Stack>
        <Stack spacing={2} sx={{ flexGrow: 1, overflowY: 'auto', padding: 2.5 }}>
          {children}
        </Stack>
        <Box sx={{ padding: 2.5, borderTop: 1, borderColor: 'divider' }}>{footer}</Box>
        <GlobalStyles styles={OUT_OF_THE_WAY} />
      </Box>
    </Modal>
  );
}
