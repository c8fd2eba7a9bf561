/*
 * Lets the user change name, display name and phone number, starting from the values of the given
 * user. On submit the rules run first, then save passes the checked values to updateProfile and
 * calls onDone, which the cancel button also calls directly. Missing optional values start as
 * empty strings, which the rules let through.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { useForm } from 'react-hook-form';
import { z } from 'zod';
import { Form, FormField, SubmitButton } from '../../kit/fields/form';
import { ruleText } from '../../locales/use-message';
import { useText } from '../../locales/use-text';
import { errorForLog, getAuthErrorMessage } from '../auth-errors';
import { useAuth } from '../use-auth';
import type { UserProfile } from '../user-profile';

/**
 * The two optional fields pass when empty, because their whole pattern is optional. A display name
 * of "A" fails and "Al" passes. A phone number has 1 to 16 digits after an optional plus and
 * cannot start with 0, so "+1234567" passes while "0123" and "+12 34" fail.
 */
const rules = z.object({
  name: z.string().min(1, ruleText('Name is required')).min(2, ruleText('Name must be at least 2 characters')),
  displayName: z.string().regex(/^(..+)?$/s, ruleText('Display name must be at least 2 characters')),
  phoneNumber: z.string().regex(/^(\+?[1-9]\d{0,15})?$/, ruleText('Invalid phone number format')),
});

export function EditProfileForm({ user, onDone }: { user: UserProfile; onDone: () => void }) {
  const { updateProfile } = useAuth();
  const text = useText();
  const form = useForm({
    resolver: zodResolver(rules),
    defaultValues: { name: user.name, displayName: user.displayName ?? '', phoneNumber: user.phoneNumber ?? '' },
    mode: 'onTouched',
  });

  async function save(profile: z.output<typeof rules>) {
    try {
      // Waits for the update, so a failure skips onDone and leaves the form open with what was
      // typed.
      await updateProfile(profile);
      onDone();
    } catch (error) {
      // The box above the card says what went wrong.
      console.error('Profile update failed:', errorForLog(error));
    }
  }

  return (
    <Form form={form} onSubmit={save} describeError={getAuthErrorMessage}>
      <Stack spacing={2}>
        <FormField name="name" label={text('Full Name')} autoFocus />
        <FormField name="displayName" label={text('Display Name')} />
        <FormField name="phoneNumber" type="tel" label={text('Phone Number')} />
        <Stack direction="row" spacing={2}>
          <SubmitButton fullWidth={false} size="medium">
            {text('Save Changes')}
          </SubmitButton>
          <Button variant="outlined" onClick={onDone}>
            {text('cancel')}
          </Button>
        </Stack>
      </Stack>
    </Form>
  );
}
