/*
 * Shows the profile of the signed-in user as a form and writes back what was edited. Loading comes
 * first: an effect fetches the record, turns it into the form's starting values and moves the
 * state from loading to loaded or failed, which decides whether the form appears, whether a
 * warning stands above it and how much a save sends. Saving goes first to the profile record and
 * then to the account's names. The avatar takes a path of its own and is uploaded as soon as it is
 * picked, without the form's submit button.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Grid from '@mui/material/Grid';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import { MainCard } from '../../kit/cards/main-card';
import { Form, FormField, SubmitButton } from '../../kit/fields/form';
import { useText } from '../../locales/use-text';
import { errorForLog, getAuthErrorMessage } from '../auth-errors';
import { useAuth } from '../use-auth';
import { useNotice } from '../use-notice';
import { uploadAvatar } from './avatar';
import { AvatarUpload } from './avatar-upload';
import { CountryField, DjTypesField, EmailField, SocialLinksField } from './profile-fields';
import {
  EMPTY_PROFILE,
  fetchProfile,
  type ProfileFields,
  profileValidationSchema,
  saveProfile,
} from './profile-record';

export default function TabProfile() {
  const { user, updateProfile } = useAuth();
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const [avatar, setAvatar] = useState(user?.avatar);
  // Set while an upload runs and cleared afterwards, whether it worked or not.
  const [newPhoto, setNewPhoto] = useState<File>();
  const notify = useNotice('bottom');
  const text = useText();
  const form = useForm({
    resolver: zodResolver(profileValidationSchema),
    defaultValues: EMPTY_PROFILE,
    mode: 'onTouched',
  });
  const { reset } = form;
  const userId = user?.id;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another user has another profile
  useEffect(() => {
    // Belongs to one run of the effect. The cleanup clears it when the user changes or the tab
    // closes, so that a late answer for the previous user cannot fill the form of the next.
    let isCurrent = true;
    setState('loading');
    fetchProfile()
      .then((record) => {
        if (!isCurrent) return;
        // A missing record spreads to nothing and a partial one leaves gaps, which the empty
        // values fill. Picking the names keeps other keys of the record out of the form.
        const { displayName, firstName, lastName, country, city, bio, djTypes, socialLinks } = {
          ...EMPTY_PROFILE,
          ...record,
        };
        // These values become the form's defaults too: Cancel returns to them, and changed fields
        // are counted against them.
        reset({ displayName, firstName, lastName, country, city, bio, djTypes, socialLinks });
        if (record?.avatarUrl) setAvatar(record.avatarUrl);
        setState('loaded');
      })
      .catch((error) => {
        console.error('Error loading profile:', errorForLog(error));
        if (isCurrent) setState('failed');
      });
    return () => {
      isCurrent = false;
    };
  }, [userId, reset]);

  // Both writes have to succeed before the form takes the new values as its defaults. If either
  // throws, the input stays as typed, still counts as changed and can be submitted again.
  async function save(profile: ProfileFields) {
    try {
      // What could not be loaded must not be overwritten with the empty fields that stand for it.
      await saveProfile(state === 'loaded' ? profile : changedFields(profile, form.formState.dirtyFields));
      const { displayName, firstName, lastName } = profile;
      await updateProfile({ name: displayName, displayName, firstName, lastName });
      // Moves the defaults but leaves the fields alone, so a later Cancel goes back to this save
      // and not to the first load.
      reset(profile, { keepValues: true });
      notify('Profile updated successfully', 'success');
    } catch (error) {
      console.error('Error updating profile:', errorForLog(error));
      notify('Failed to update profile - please try again', 'error');
    }
  }

  async function changeAvatar(photo: File) {
    setNewPhoto(photo);
    try {
      // The upload is awaited before the setter runs, so a failure leaves the former avatar in
      // place.
      setAvatar(await uploadAvatar(photo));
      notify('Avatar uploaded successfully!', 'success');
    } catch (error) {
      console.error('Upload error:', errorForLog(error));
      notify('Failed to upload avatar', 'error');
    }
    setNewPhoto(undefined);
  }

  if (state === 'loading') return <Typography>{text('Loading...')}</Typography>;
  return (
    <Form form={form} onSubmit={save} describeError={getAuthErrorMessage}>
      <Grid container spacing={3}>
        {state === 'failed' && (
          <Grid size={12}>
            <Alert severity="warning">
              {text('Your profile could not be loaded. Only the fields that you fill in now will be changed.')}
            </Alert>
          </Grid>
        )}
        <Grid size={{ xs: 12, sm: 6 }}>
          <MainCard title={text('Personal Information')}>
            <Stack spacing={2}>
              <AvatarUpload file={newPhoto} existingAvatar={avatar} onPick={changeAvatar} />
              <FormField name="displayName" label={text('Display Name')} placeholder={text('Display Name')} />
              <Stack direction={{ xs: 'column', lg: 'row' }} spacing={2}>
                <FormField name="firstName" label={text('First Name')} placeholder={text('First Name')} />
                <FormField name="lastName" label={text('Last Name')} placeholder={text('Last Name')} />
              </Stack>
              <EmailField />
              <CountryField />
              <FormField name="city" label={text('City')} placeholder={text('City')} />
            </Stack>
          </MainCard>
        </Grid>
        <Grid size={{ xs: 12, sm: 6 }}>
          <Stack spacing={3}>
            <MainCard title={text('DJ Profile')}>
              <Stack spacing={2}>
                <DjTypesField />
                <FormField
                  name="bio"
                  label={text('Bio')}
                  placeholder={text('Tell us about yourself...')}
                  multiline
                  rows={3}
                  slotProps={{ input: { maxLength: 250 } }}
                />
              </Stack>
            </MainCard>
            <MainCard title={text('Social Network')}>
              <SocialLinksField />
            </MainCard>
          </Stack>
        </Grid>
        <Grid size={12}>
          <Stack direction="row" spacing={2}>
            <SubmitButton fullWidth={false} size="medium">
              {text(form.formState.isSubmitting ? 'Updating...' : 'Update Profile')}
            </SubmitButton>
            <Button variant="outlined" color="secondary" onClick={() => reset()}>
              {text('cancel')}
            </Button>
          </Stack>
        </Grid>
      </Grid>
    </Form>
  );
}

/**
 * Keeps the fields whose names are keys of the changed object; their values there are not looked
 * at. A profile with city "Lyon" and an empty bio, changed by { city: true }, gives { city: 'Lyon'
 * }, and the empty bio is not sent.
 */
function changedFields(profile: ProfileFields, changed: object): Partial<ProfileFields> {
  return Object.fromEntries(Object.entries(profile).filter(([name]) => name in changed));
}
