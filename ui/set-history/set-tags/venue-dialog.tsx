/*
 * Edits a venue or makes a new one, with all fields in a single form state. An existing venue is
 * saved with one update by id. A new one takes two steps: find or create it by name, then patch it
 * with the fields that were filled in.
 */
import Autocomplete from '@mui/material/Autocomplete';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import type { VenueInfo, VenuePatch } from '../../../common/set-history';
import { NameDialog } from '../../kit/dialogs/name-dialog';
import { useText } from '../../locales/use-text';
import { useVenueMutations } from '../set-history-changes';
import { useHomeTimeZone } from '../time/use-home-time-zone';
import { listTimeZones } from '../time/zone-time';
import type { TagEditor } from './tag-page';

type VenueForm = Omit<VenueInfo, 'id'>;

const EMPTY: VenueForm = { name: '', city: null, notes: null, color: null, timezone: null };

/** A venue of that name may be there already: what was left open here stays as it is there. */
export function filledFields({ name: _, ...fields }: VenueForm): VenuePatch {
  // Null and blank text both fail this test, so neither reaches the patch. Trimming serves the
  // test alone: the values that pass go on as typed.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value?.trim()));
}

export function VenueDialog({ tag: venue, save, close, ...state }: TagEditor<VenueInfo>) {
  const text = useText();
  const homeZone = useHomeTimeZone();
  const { findOrCreate, update } = useVenueMutations();
  // An existing venue is taken as it is, so at run time the form also carries its id, though the
  // type does not say so.
  const [form, setForm] = useState<VenueForm>(venue ?? EMPTY);
  // Takes the field first and returns its change handler, so the text fields can share it.
  const fill = (field: keyof VenueForm) => (event: { target: { value: string } }) =>
    setForm({ ...form, [field]: event.target.value });

  const change = async () => {
    const name = form.name.trim();
    if (venue) {
      // Picks the fields one by one to keep the id out of the patch. Emptied fields are sent
      // along, unlike for a new venue, so that clearing a city takes effect.
      const { city, notes, color, timezone } = form;
      await update.mutateAsync({ id: venue.id, patch: { name, city, notes, color, timezone } });
      return;
    }
    // This must come first, as the patch needs the id. If the patch then fails, the venue is
    // already there, and saving again asks for the same name.
    const { id } = await findOrCreate.mutateAsync(name);
    const patch = filledFields(form);
    // With nothing but a name filled in, the second request is left out.
    if (Object.keys(patch).length > 0) await update.mutateAsync({ id, patch });
  };

  // The time zone field takes null for no choice, so an empty text is turned into null before it
  // gets there.
  return (
    <NameDialog
      {...state}
      title={text(venue ? 'venues.edit' : 'venues.new')}
      label={text('set-tags.name')}
      name={form.name}
      onNameChange={(name) => setForm({ ...form, name })}
      onSave={() => void save(change)}
      onClose={close}
    >
      <TextField label={text('venues.city')} value={form.city ?? ''} onChange={fill('city')} />
      <Autocomplete
        options={listTimeZones()}
        value={form.timezone || null}
        onChange={(_event, timezone) => setForm({ ...form, timezone })}
        renderInput={(field) => (
          <TextField
            {...field}
            label={text('venues.timezone')}
            helperText={text('venues.timezone-hint', { homeZone })}
          />
        )}
      />
      <TextField multiline minRows={2} label={text('venues.notes')} value={form.notes ?? ''} onChange={fill('notes')} />
    </NameDialog>
  );
}
