/*
 * Lists the values found for one field, with their source, confidence and record, below a title
 * that shows the track's present value. `buildFieldAlternatives` decides which values appear and
 * in what order; this component draws them as they come. Clicking a row accepts its value at once,
 * so the footer needs no button but the one to reject.
 */
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import List from '@mui/material/List';
import ListItemButton from '@mui/material/ListItemButton';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { FormattedMessage } from 'react-intl';
import { useText } from '../../locales/use-text';
import type { SuggestedField } from '../suggested-field';
import { type Alternative, buildFieldAlternatives } from './alternatives';
import { ChoiceFrame, type ChoiceProps } from './choice-frame';
import { currentValue } from './review-suggestion';
import { shownValue } from './shown-value';

/** One value out of those that the services know. */
export function ValueChoice({ track, suggestion, field, ...actions }: ChoiceProps & { field: SuggestedField }) {
  const text = useText();
  // The best match comes first. For a year it is the earliest with a confidence of at least 80:
  // given 1999 at 95, 1987 at 82 and 1975 at 60, the list runs 1987, 1999, 1975. When no year
  // reaches 80, no row is marked. Values that differ only in case are merged beforehand, which
  // keeps the row keys distinct.
  const alternatives = buildFieldAlternatives(suggestion, field);
  // The marked row takes the focus, so the keyboard can accept it directly. Confidence may exceed
  // 100 and is capped for display: 103.6 is shown as 100%.
  return (
    <ChoiceFrame
      title={
        <FormattedMessage
          id="suggestion.current"
          values={{
            value: shownValue(text, field, currentValue(track, field)),
            // Renders the bold part of the translated message.
            b: (value) => <b key="value">{value}</b>,
          }}
        />
      }
      onClose={actions.onClose}
      actions={
        <Button size="small" color="secondary" onClick={actions.onReject} sx={{ textTransform: 'none' }}>
          {text('suggestion.reject')}
        </Button>
      }
    >
      {alternatives.length === 0 && (
        <Typography variant="body2" sx={{ padding: 2, color: 'text.secondary' }}>
          {text('suggestion.none')}
        </Typography>
      )}
      <List disablePadding sx={{ overflow: 'auto' }}>
        {alternatives.map((alternative) => (
          <ListItemButton
            key={String(alternative.value)}
            divider
            autoFocus={alternative.isBestMatch}
            onClick={() => actions.onAccept(alternative.value)}
            sx={{ alignItems: 'flex-start', gap: 1 }}
          >
            <ValueWithRecord alternative={alternative} value={shownValue(text, field, alternative.value)} />
            <Stack direction="row" sx={{ alignItems: 'center', gap: 0.5, flex: 'none' }}>
              {alternative.isBestMatch && (
                <Chip size="small" variant="light" color="success" label={text('suggestion.best')} />
              )}
              <Chip size="small" variant="outlined" label={alternative.source} />
              <Typography variant="caption" sx={{ width: 34, textAlign: 'end' }}>
                {Math.min(Math.round(alternative.confidence), 100)}%
              </Typography>
            </Stack>
          </ListItemButton>
        ))}
      </List>
    </ChoiceFrame>
  );
}

/**
 * The record helps to tell apart songs of the same name. Either line may be missing, as when the
 * suggestion has no best match to take them from, and is then left out.
 */
function ValueWithRecord({ alternative, value }: { alternative: Alternative; value: string }) {
  const { isBestMatch, artistTitle, albumLabel } = alternative;
  return (
    <Stack sx={{ flexGrow: 1, minWidth: 0, overflowWrap: 'anywhere' }}>
      <Typography variant="body2" sx={{ fontWeight: isBestMatch ? 600 : undefined }}>
        {value}
      </Typography>
      {[artistTitle, albumLabel].filter(Boolean).map((line) => (
        <Typography key={line} variant="caption" sx={{ color: 'text.secondary' }}>
          {line}
        </Typography>
      ))}
    </Stack>
  );
}
