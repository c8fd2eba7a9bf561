/*
 * Draws one group of spellings as radio buttons, with a last option for a spelling of the user's
 * own, and merges the group into the chosen one. The choice is controlled from outside: each click
 * or keystroke sends a whole new choice up through onChoose and comes back as a property. Merging
 * goes through the store and the shared genre action, which tells the user how it went.
 */
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import FormControlLabel from '@mui/material/FormControlLabel';
import Radio from '@mui/material/Radio';
import RadioGroup from '@mui/material/RadioGroup';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId } from 'react';
import type { GenreVariationGroup } from '../../common/tags';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { useGenreStore } from './genre-store';
import { useGenreAction } from './use-genre-action';
import type { TrackCounts } from './use-genre-counts';

/**
 * Both fields are kept side by side, so text typed for an own spelling survives a switch to a
 * listed one and back.
 */
export interface CanonicalChoice {
  /** The place of a variation. Behind the last one comes the user's own spelling. */
  selectedCanonical: number;
  customCanonical: string;
}

/**
 * If the suggestion is not among the variations, indexOf gives -1 and Math.max turns it into 0, so
 * the first spelling is selected. A suggestion in third place gives 2.
 */
export function suggestedChoice({ variations, suggestedCanonical }: GenreVariationGroup): CanonicalChoice {
  return { selectedCanonical: Math.max(0, variations.indexOf(suggestedCanonical)), customCanonical: '' };
}

interface VariationGroupProps {
  group: GenreVariationGroup;
  choice: CanonicalChoice;
  onChoose: (choice: CanonicalChoice) => void;
  countOf: TrackCounts;
  onPreview: (genre: string) => void;
}

/** Lets the user choose which spelling of a genre all its tracks get. */
export function VariationGroup({ group, choice, onChoose, countOf, onPreview }: VariationGroupProps) {
  const text = useText();
  const run = useGenreAction();
  const labelId = useId();
  const isUpdating = useGenreStore((state) => state.isUpdating);
  const { variations, suggestedCanonical } = group;
  const { selectedCanonical, customCanonical } = choice;
  // With three variations, places 0 to 2 pick a listed spelling; place 3 finds nothing and so
  // yields the typed text, which may still be empty. The button stays disabled for blank text.
  const canonical = variations[selectedCanonical] ?? customCanonical;

  async function consolidate() {
    // The store and the log get the name without outer spaces.
    const name = canonical.trim();
    const count = variations.length;
    const done = text('genres.consolidated', { count, genre: canonical });
    // Reads the method from the store at the moment of the click, so the component subscribes to
    // nothing but isUpdating.
    const action = useGenreStore.getState().consolidateVariations(variations, name);
    if (await run(action, 'genres.consolidate-failed', done)) analytics.logGenreConsolidate(name, count);
  }

  // The radio group reports its value as a string, hence the conversion with Number before it is
  // used as a place. The text field is enabled only while the last option is selected.
  return (
    <Stack sx={{ padding: 2, border: '1px solid', borderColor: 'divider', borderRadius: 1 }}>
      <Typography id={labelId}>{text('genres.choose-canonical')}</Typography>
      <RadioGroup
        aria-labelledby={labelId}
        value={selectedCanonical}
        onChange={(_event, value) => onChoose({ ...choice, selectedCanonical: Number(value) })}
      >
        {variations.map((variation, place) => (
          <Option key={variation} value={place} label={variation}>
            {variation === suggestedCanonical && (
              <Chip size="small" variant="light" color="primary" label={text('genres.suggested')} />
            )}
            <Button size="small" onClick={() => onPreview(variation)}>
              {text('genres.preview-tracks') + countOf(variation)}
            </Button>
          </Option>
        ))}
        <Option value={variations.length} label={text('genres.custom')}>
          <TextField
            size="small"
            placeholder={text('genres.custom.placeholder')}
            value={customCanonical}
            disabled={selectedCanonical < variations.length}
            onChange={(event) => onChoose({ ...choice, customCanonical: event.target.value })}
            slotProps={{ htmlInput: { 'aria-label': text('genres.custom.placeholder') } }}
          />
        </Option>
      </RadioGroup>
      <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between', gap: 2, marginTop: 1 }}>
        <Typography variant="body2" sx={{ color: 'text.secondary' }}>
          {text('genres.to-consolidate', { count: variations.length })}
        </Typography>
        <Button
          variant="contained"
          size="small"
          disabled={isUpdating || canonical.trim() === ''}
          onClick={() => void consolidate()}
          sx={{ textTransform: 'none' }}
        >
          {text('genres.consolidate', { genre: canonical })}
        </Button>
      </Stack>
    </Stack>
  );
}

/**
 * The children stand beside the label and not within it, so a click on the preview button or into
 * the text field does not select the radio button.
 */
function Option({ value, label, children }: { value: number; label: string; children: ReactNode }) {
  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 1, minHeight: 36 }}>
      <FormControlLabel value={value} label={label} control={<Radio />} sx={{ marginInlineEnd: 0 }} />
      {children}
    </Stack>
  );
}
