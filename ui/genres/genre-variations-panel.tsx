import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import FormControlLabel from '@mui/material/FormControlLabel';
import Radio from '@mui/material/Radio';
import RadioGroup from '@mui/material/RadioGroup';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId, useState } from 'react';
import type { GenreVariationGroup } from '../../common/tags';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { GenrePanel } from './genre-panel';
import { useGenreStore } from './genre-store';
import { GenreTracksDialog } from './genre-tracks-dialog';
import { useGenreAction } from './use-genre-action';
import { type TrackCounts, useGenreCounts } from './use-genre-counts';

/** Spellings of one genre, to be made one. */
export function GenreVariationsPanel() {
  const text = useText();
  const groups = useGenreStore(({ genreVariations }) => genreVariations);
  if (groups.length === 0) return null;
  return (
    <GenrePanel title={text('genres.variations')} summary={text('genres.variations.count', { count: groups.length })}>
      <VariationGroups groups={groups} />
    </GenrePanel>
  );
}

function VariationGroups({ groups }: { groups: GenreVariationGroup[] }) {
  const countOf = useGenreCounts(groups.flatMap(({ variations }) => variations));
  const [previewed, setPreviewed] = useState<string>();
  return (
    <Stack spacing={2}>
      {groups.map((group) => (
        <VariationGroup key={group.normalized} group={group} countOf={countOf} onPreview={setPreviewed} />
      ))}
      {previewed !== undefined && <GenreTracksDialog genre={previewed} onClose={() => setPreviewed(undefined)} />}
    </Stack>
  );
}

interface VariationGroupProps {
  group: GenreVariationGroup;
  countOf: TrackCounts;
  onPreview: (genre: string) => void;
}

function VariationGroup({ group, countOf, onPreview }: VariationGroupProps) {
  const text = useText();
  const run = useGenreAction();
  const labelId = useId();
  const { variations, suggestedCanonical } = group;
  const isUpdating = useGenreStore((state) => state.isUpdating);
  /** The place of a variation. Behind the last one comes the user's own spelling. */
  const [choice, setChoice] = useState(Math.max(0, variations.indexOf(suggestedCanonical)));
  const [customCanonical, setCustomCanonical] = useState('');
  const isCustom = choice === variations.length;
  const canonical = variations[choice] ?? customCanonical;

  async function consolidate() {
    const name = canonical.trim();
    const count = variations.length;
    const done = text('genres.consolidated', { count, genre: canonical });
    const action = useGenreStore.getState().consolidateVariations(variations, name);
    if (await run(action, 'genres.consolidate-failed', done)) analytics.logGenreConsolidate(name, count);
  }

  return (
    <Stack sx={{ padding: 2, border: '1px solid', borderColor: 'divider', borderRadius: 1 }}>
      <Typography id={labelId}>{text('genres.choose-canonical')}</Typography>
      <RadioGroup aria-labelledby={labelId} value={choice} onChange={(_event, value) => setChoice(Number(value))}>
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
            disabled={!isCustom}
            onChange={(event) => setCustomCanonical(event.target.value)}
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

function Option({ value, label, children }: { value: number; label: string; children: ReactNode }) {
  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 1, minHeight: 36 }}>
      <FormControlLabel value={value} label={label} control={<Radio />} sx={{ marginInlineEnd: 0 }} />
      {children}
    </Stack>
  );
}
