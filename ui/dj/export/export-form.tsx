/*
 * Lays out the form in which the user names the playlist, ticks parts of an event and picks the
 * targets. Name, parts and tracks live in the form object, while the targets come from the shared
 * preferences store, so the cards, the summary line and the export button follow one selection.
 * Nothing is exported from here: the button calls onExport, and a failure comes back through the
 * error prop.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import CircularProgress from '@mui/material/CircularProgress';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useText } from '../../locales/use-text';
import { useExportPreferencesStore } from './export-preferences-store';
import { ExportPreview } from './export-preview';
import { ExportSections } from './export-sections';
import { ExportTargetCard } from './export-target-card';
import type { ExportFormState } from './use-export-form';
import { useExportTargets, useTakenNames } from './use-export-targets';

interface ExportFormProps {
  /**
   * Owned by the caller, so what was typed and ticked is kept while another view takes this form's
   * place.
   */
  form: ExportFormState;
  error: string | undefined;
  onCancel: () => void;
  onExport: () => void;
}

/**
 * The summary line needs sections and at least one target. With an itemCount of 3 and two targets,
 * it joins two parts with a count of 3 each; with 0, it says that there is nothing to create. The
 * export button waits for three things: the targets are detected, the form is valid and a target
 * is chosen.
 */
export function ExportForm({ form, error, onCancel, onExport }: ExportFormProps) {
  const text = useText();
  const { apps, isPending } = useExportTargets();
  // A toggle is written to the shared store at once, so it outlasts a cancelled dialog. The parts
  // of the summary line follow the order of this list.
  const { selectedTargets, toggleTarget } = useExportPreferencesStore();
  // Looks up form.exportName, not the raw text of the field. Hits are listed under the field as a
  // hint and are not part of the button's own condition.
  const taken = useTakenNames(form.exportName, selectedTargets);
  // Without chosen tracks, the title has no chip and a sentence takes the place of the preview.
  const hasTracks = form.chosen.length > 0;

  return (
    <>
      <DialogTitle sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        {text('export.title')}
        {hasTracks && <Chip size="small" label={text('export.tracks', { count: form.chosen.length })} />}
      </DialogTitle>
      <DialogContent>
        <Stack spacing={2} sx={{ paddingTop: 1 }}>
          <TextField
            label={text('export.name')}
            placeholder={text('export.name.placeholder')}
            value={form.name}
            onChange={({ target }) => form.setName(target.value)}
            helperText={taken.length > 0 && text('export.name.taken', { targets: taken.join(', ') })}
          />
          {form.sections.length > 0 && <ExportSections form={form} />}
          <Typography variant="subtitle2">{text('export.to')}</Typography>
          {isPending && (
            <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
              <CircularProgress size={18} />
              <Typography color="textSecondary">{text('export.detecting')}</Typography>
            </Stack>
          )}
          {apps.map((app) => (
            <ExportTargetCard
              key={app.slug}
              app={app}
              isSelected={selectedTargets.includes(app.slug)}
              onToggle={() => toggleTarget(app.slug)}
            />
          ))}
          {form.sections.length > 0 && selectedTargets.length > 0 && (
            <Typography variant="body2" color="textSecondary">
              {form.itemCount === 0
                ? text('export.nothing')
                : text('export.will-create', {
                    parts: selectedTargets
                      .map((target) => text(`export.part.${target}`, { count: form.itemCount }))
                      .join(', '),
                  })}
            </Typography>
          )}
          {hasTracks ? (
            <ExportPreview form={form} />
          ) : (
            <Typography color="textSecondary">{text('export.no-tracks')}</Typography>
          )}
          {error && <Alert severity="error">{error}</Alert>}
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button size="small" color="secondary" onClick={onCancel}>
          {text('cancel')}
        </Button>
        <Button
          size="small"
          variant="contained"
          disabled={isPending || !form.isValid || selectedTargets.length === 0}
          sx={{ textTransform: 'none' }}
          onClick={onExport}
        >
          {text('export.start', { count: selectedTargets.length })}
        </Button>
      </DialogActions>
    </>
  );
}
