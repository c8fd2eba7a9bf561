/*
 * Offers the whole event and each of its parts as boxes to tick. The boxes keep no state: ticks
 * are read from the form and changes go back to it, so this view and the rest of the form cannot
 * drift apart.
 */
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import FormGroup from '@mui/material/FormGroup';
import Typography from '@mui/material/Typography';
import { FormattedMessage } from 'react-intl';
import { useText } from '../../locales/use-text';
import type { ExportFormState } from './use-export-form';

/** The parts of an event, each to tick. */
export function ExportSections({ form }: { form: ExportFormState }) {
  const text = useText();
  // A part without matches is disabled and labelled as empty. A click hands over just the id, and
  // the form works out whether to add or remove it. The first label uses FormattedMessage because
  // its b tag has to become an element.
  return (
    <div>
      <Typography variant="subtitle2">{text('export.sections')}</Typography>
      <Typography variant="body2" color="textSecondary">
        {text('export.sections.explanation')}
      </Typography>
      <FormGroup>
        <FormControlLabel
          control={
            <Checkbox checked={form.includesAll} onChange={(_event, isTicked) => form.setIncludesAll(isTicked)} />
          }
          label={
            <FormattedMessage
              id="export.sections.whole"
              values={{ count: form.all.length, b: (words) => <b key="b">{words}</b> }}
            />
          }
        />
        {form.sections.map(({ id, name, matches }) => (
          <FormControlLabel
            key={id}
            disabled={matches.length === 0}
            control={
              <Checkbox
                checked={form.ticked.some((section) => section.id === id)}
                onChange={() => form.toggleSection(id)}
              />
            }
            label={text(matches.length > 0 ? 'export.sections.section' : 'export.sections.empty', {
              name,
              count: matches.length,
            })}
          />
        ))}
      </FormGroup>
    </div>
  );
}
