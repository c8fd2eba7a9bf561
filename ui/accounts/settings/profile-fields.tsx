/*
 * Holds the profile fields that need more than a plain text input. The country, DJ types and
 * social links fields bind themselves by name through useController, so they need a
 * react-hook-form provider above them, and the names must match the form's values. The email field
 * stands apart: it reads the account from useAuth and writes nothing.
 */
import Apple from '@mui/icons-material/Apple';
import Google from '@mui/icons-material/Google';
import MailOutlined from '@mui/icons-material/MailOutlined';
import Autocomplete from '@mui/material/Autocomplete';
import Link from '@mui/material/Link';
import OutlinedInput from '@mui/material/OutlinedInput';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import { type FocusEvent, useId } from 'react';
import { useController } from 'react-hook-form';
import { Link as RouterLink } from 'react-router';
import { FieldFrame } from '../../kit/fields/form';
import { useMessage } from '../../locales/use-message';
import { useText } from '../../locales/use-text';
import { useAuth } from '../use-auth';
import { COUNTRIES, DJ_TYPES, normalizeDjTypes } from './profile-choices';
import { SocialLinksEditor } from './social-links-editor';

/** The account's address, for reading. */
export function EmailField() {
  const { user } = useAuth();
  const text = useText();
  const message = useMessage();
  const id = useId();
  // Only the first provider counts, even when the account has several.
  const provider = user?.providers[0] ?? '';
  const { name, icon: Icon } = providerLabel(provider);
  // Password users get a link to the security settings. Others are told which provider they signed
  // in with, by its translated name or, failing that, the plain one.
  const help = name && (
    <Stack component="span" direction="row" spacing={0.5} sx={{ alignItems: 'center' }}>
      <Icon sx={{ fontSize: 16 }} />
      {provider === 'password' ? (
        <Link component={RouterLink} to="/settings/security">
          {text('Change Email')}
        </Link>
      ) : (
        <span>{text('Email cannot be changed - signed in with {provider}', { provider: message(name) ?? name })}</span>
      )}
    </Stack>
  );
  return (
    <FieldFrame id={id} label={text('Email Address')} help={help} isDisabled>
      <OutlinedInput id={id} value={user?.email ?? ''} placeholder={text('Email Address')} />
    </FieldFrame>
  );
}

/**
 * Matches by substring, so "google.com" gives Google. A provider that is not known here keeps its
 * own id as the name, with the mail icon.
 */
function providerLabel(provider: string) {
  if (provider.includes('google')) return { name: 'Google', icon: Google };
  if (provider.includes('apple')) return { name: 'Apple', icon: Apple };
  return { name: provider === 'password' ? 'Email' : provider, icon: MailOutlined };
}

/**
 * The form keeps an empty string for no country while Autocomplete wants null, so the value is
 * converted in both directions.
 */
export function CountryField() {
  const { field } = useController({ name: 'country' });
  const text = useText();
  const id = useId();
  return (
    <FieldFrame id={id} label={text('Country')}>
      <Autocomplete
        id={id}
        options={COUNTRIES}
        value={field.value || null}
        onChange={(_event, country) => field.onChange(country ?? '')}
        onBlur={field.onBlur}
        renderInput={(params) => <TextField {...params} placeholder={text('Select country...')} />}
      />
    </FieldFrame>
  );
}

/**
 * Takes suggestions and free text alike. A sixth entry is not blocked here: a form rule has to
 * reject it, and its message then replaces the help text.
 */
export function DjTypesField() {
  const { field, fieldState } = useController({ name: 'djTypes' });
  const message = useMessage();
  const text = useText();
  const id = useId();
  const help =
    message(fieldState.error?.message) ?? text('Add up to 5 DJ types. Type custom values or select from suggestions.');
  // The single way into the form for this field, so entered, picked and left-over text all get the
  // same spelling and no repeats.
  const change = (types: string[]) => field.onChange(normalizeDjTypes(types));

  /** What was typed and not entered is taken too, else it would be lost unseen. */
  function leave({ target }: FocusEvent) {
    // Blur also bubbles up from elements that are not the input, such as chips, and those have no
    // typed text to take.
    const typed = target instanceof HTMLInputElement && target.value.trim();
    if (typed) change([...field.value, typed]);
    // Comes after the change, so that a check on blur sees the text just added.
    field.onBlur();
  }

  return (
    <FieldFrame id={id} label={text('DJ Types / Specialties')} help={help} isInvalid={fieldState.invalid}>
      <Autocomplete
        id={id}
        multiple
        freeSolo
        filterSelectedOptions
        options={DJ_TYPES}
        clearOnBlur
        value={field.value as string[]}
        onChange={(_event, types) => change(types)}
        onBlur={leave}
        renderInput={(params) => (
          <TextField {...params} inputRef={field.ref} placeholder={text('Type and press Enter to add...')} />
        )}
      />
    </FieldFrame>
  );
}

export function SocialLinksField() {
  const { field } = useController({ name: 'socialLinks' });
  return <SocialLinksEditor links={field.value} onLinksChange={field.onChange} />;
}
