/*
 * Edits one rule of the draft and is itself a row that can be dragged. It holds no state: each
 * field reports a partial rule through onChange, and the list merges it and hands the result back.
 * The conditions go through one helper, because they sit together in a nested object. The
 * destination comes from the folder dialog of the main process.
 */
import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DragIndicator from '@mui/icons-material/DragIndicator';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import FormControlLabel from '@mui/material/FormControlLabel';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import type { RoutingCondition } from '../../../common/dj-pools';
import { askMain } from '../../kit/ask-main';
import { FilterSelect } from '../../kit/fields/filter-select';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useDjPoolStore } from '../store/dj-pool-store';
import type { DraftRule } from './routing-draft';

interface RoutingRuleRowProps {
  rule: DraftRule;
  /**
   * The part is merged one level deep, so a condition sent here replaces the old one entirely.
   */
  onChange: (part: Partial<DraftRule>) => void;
  onDelete: () => void;
}

export function RoutingRuleRow({ rule, onChange, onDelete }: RoutingRuleRowProps) {
  const { condition, destinationPath, isEnabled } = rule;
  const text = useText();
  // The row does not ask for the pools itself; RoutingRulesEditor does when it opens.
  const pools = useDjPoolStore((store) => store.supportedPools);
  // Has to be the key that RoutingRuleList lists in its SortableContext, or the row takes no part
  // in sorting.
  const sortable = useSortable({ id: rule.key });
  // Carries the other conditions along: with { genre: 'House' }, choosing audio reports { genre:
  // 'House', fileType: 'audio' }. Sent alone, the new field would wipe the genre. A cleared genre
  // stays as '' in the draft, and toStoredRules leaves it out.
  const narrow = (part: RoutingCondition) => onChange({ condition: { ...condition, ...part } });

  // Shared by the three selects, so that they have one width and one wording for no restriction.
  const kinds = { everything: text('rules.all'), width: 130 };
  const chooseFolder = async () => {
    try {
      const folder = await askMain('folder:showDirectoryPicker', { title: text('rules.choose-destination') });
      // Without a chosen folder the old destination stays.
      if (folder) onChange({ destinationPath: folder });
    } catch (error) {
      // The general message steps in when explainFailure gives an empty text.
      showNotice(explainFailure(error as Error, text) || text('rules.chooser-failed'), 'error');
    }
  };
  // The whole row is the node that moves, but only the handle carries the listeners, so that
  // typing or clicking in the fields starts no drag. Translate leaves out the scaling that
  // Transform would apply, which would distort rows of different heights, as wrapping makes them.
  // On the handle, touchAction keeps a touch from scrolling the page instead of dragging. The
  // destination field is read-only, which leaves the folder dialog as the way to change it.
  return (
    <Box
      component="li"
      ref={sortable.setNodeRef}
      data-testid="routing-rule"
      style={{ transform: CSS.Translate.toString(sortable.transform), transition: sortable.transition }}
      sx={{
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        gap: 1.5,
        padding: 1.5,
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
        backgroundColor: 'background.paper',
        opacity: sortable.isDragging ? 0.5 : 1,
      }}
    >
      <IconButton
        ref={sortable.setActivatorNodeRef}
        size="small"
        {...sortable.attributes}
        {...sortable.listeners}
        aria-label={text('rules.drag')}
        sx={{ cursor: 'grab', touchAction: 'none' }}
      >
        <DragIndicator fontSize="small" />
      </IconButton>
      <FilterSelect
        {...kinds}
        label={text('rules.file-type')}
        value={condition.fileType}
        choices={[
          ['audio', text('rules.audio')],
          ['video', text('rules.video')],
        ]}
        onChange={(fileType) => narrow({ fileType })}
      />
      <TextField
        size="small"
        label={text('rules.genre')}
        value={condition.genre ?? ''}
        onChange={({ target }) => narrow({ genre: target.value })}
        slotProps={{ inputLabel: { shrink: true } }}
        sx={{ width: 150 }}
      />
      <FilterSelect
        {...kinds}
        label={text('rules.pool')}
        value={condition.sourcePoolSlug}
        choices={pools.map(({ slug, displayName }) => [slug, displayName])}
        onChange={(sourcePoolSlug) => narrow({ sourcePoolSlug })}
      />
      <FilterSelect
        {...kinds}
        label={text('rules.lyrics')}
        value={condition.lyricsVersion}
        choices={[
          ['clean', text('rules.clean')],
          ['dirty', text('rules.dirty')],
        ]}
        onChange={(lyricsVersion) => narrow({ lyricsVersion })}
      />
      <TextField
        size="small"
        label={text('rules.destination')}
        placeholder={text('rules.pick-folder')}
        value={destinationPath}
        title={destinationPath}
        // The end of a long path is what tells folders apart.
        inputRef={(field: HTMLInputElement | null) => field?.scrollTo({ left: field.scrollWidth })}
        slotProps={{ input: { readOnly: true }, inputLabel: { shrink: true } }}
        sx={{ flex: '1 1 150px' }}
      />
      <Button size="small" variant="outlined" onClick={() => void chooseFolder()}>
        {text('rules.choose-folder')}
      </Button>
      {/* They stay together where the row breaks. */}
      <Stack direction="row" spacing={1} sx={{ marginInlineStart: 'auto' }}>
        <FormControlLabel
          label={text('rules.enabled')}
          control={
            <Switch
              size="small"
              checked={isEnabled}
              onChange={(_event, on) => onChange({ isEnabled: on })}
              slotProps={{ input: { 'aria-label': text('rules.toggle') } }}
              sx={{ marginInline: 1 }}
            />
          }
          sx={{ marginInline: 0 }}
        />
        <IconButton size="small" aria-label={text('rules.delete')} onClick={onDelete}>
          <DeleteOutlineRounded fontSize="small" />
        </IconButton>
      </Stack>
    </Box>
  );
}
