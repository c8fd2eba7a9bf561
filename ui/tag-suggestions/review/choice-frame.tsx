/*
 * Lays out the inside of a review popover as three siblings: a title row with a close button, the
 * choices, and a footer of actions. Both kinds of choice take `ChoiceProps` and hand their own
 * title, buttons and list to the frame.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import type { SerializedTrack } from '../../../common/library';
import type { TagSuggestion } from '../../../common/tags';
import { useText } from '../../locales/use-text';
import type { SuggestedValue } from '../suggested-field';

export interface ChoiceProps {
  track: SerializedTrack;
  suggestion: TagSuggestion;
  onAccept: (value: SuggestedValue) => void;
  onReject: () => void;
  onClose: () => void;
}

interface ChoiceFrameProps extends Pick<ChoiceProps, 'onClose'> {
  title: ReactNode;
  actions: ReactNode;
  children: ReactNode;
}

/** Its head and its actions stay in sight, however much there is to choose from. */
export function ChoiceFrame({ title, actions, children, onClose }: ChoiceFrameProps) {
  // Returned as a fragment, so the three parts become direct items of the popover's flex column.
  // The frame sets no overflow itself: the children must bring `overflow: auto`, or a long list
  // would push the footer out of view.
  const text = useText();
  return (
    <>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 1, padding: '8px 8px 8px 16px' }}>
        <Typography variant="body2" component="h2" sx={{ flexGrow: 1, minWidth: 0, overflowWrap: 'anywhere' }}>
          {title}
        </Typography>
        <IconButton size="small" aria-label={text('close')} onClick={onClose}>
          <CloseRounded fontSize="small" />
        </IconButton>
      </Stack>
      {children}
      <Stack direction="row" sx={{ justifyContent: 'space-between', padding: 1, borderTop: 1, borderColor: 'divider' }}>
        {actions}
      </Stack>
    </>
  );
}
