/*
 * Shows the sign-up form and hands what was entered to firebaseRegister from useAuth. Input passes
 * through signUpRules first, and register then receives the parsed values. Nothing here navigates
 * after success: AuthLayoutGuard leads on once useAuth reports a user. When the form unmounts,
 * clearError runs as the cleanup of an effect.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import Box from '@mui/material/Box';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import { useEffect } from 'react';
import { useForm } from 'react-hook-form';
import type { z } from 'zod';
import { WEB_PRESENCE } from '../config/build-settings';
import { Form, FormField, PasswordField, SubmitButton, SubmitError } from '../kit/fields/form';
import { useText } from '../locales/use-text';
import { signUpRules } from './account-rules';
import { isHosted } from './accounts';
import { getAuthErrorMessage } from './auth-errors';
import { WebLink } from './auth-wrapper';
import { FirebaseSocial } from './firebase-social';
import { PasswordStrengthBar } from './password-strength-bar';
import { useAuth } from './use-auth';

export function RegisterForm() {
  const { firebaseRegister, clearError } = useAuth();
  const text = useText();
  // The keys of defaultValues, the name of each field below and the keys read in register have to
  // agree. Starting from empty strings keeps the inputs controlled from the first render. With
  // onTouched a field is first checked when it loses focus and from then on at each change.
  const form = useForm({
    resolver: zodResolver(signUpRules),
    defaultValues: { firstname: '', lastname: '', company: '', email: '', password: '' },
    mode: 'onTouched',
  });
  // The sign-in page must not open with what went wrong here.
  useEffect(() => clearError, [clearError]);

  // Returns the promise, so a rejection reaches Form, which has getAuthErrorMessage to word it.
  // Mind the order of the arguments: e-mail and password come before the names.
  function register({ email, password, firstname, lastname }: z.output<typeof signUpRules>) {
    return firebaseRegister(email, password, firstname, lastname);
  }

  // The sentence about terms needs both addresses. If either is unset the whole row is left out,
  // since half of it would make no sense.
  return (
    <Form form={form} onSubmit={register} describeError={getAuthErrorMessage}>
      <Stack spacing={2}>
        <Stack direction={{ xs: 'column', sm: 'row' }} spacing={2}>
          <FormField
            name="firstname"
            label={text('First Name*')}
            placeholder="Kim"
            autoComplete="given-name"
            autoFocus
          />
          <FormField name="lastname" label={text('Last Name*')} placeholder="Miller" autoComplete="family-name" />
        </Stack>
        <FormField name="company" label={text('Company')} placeholder="Demo Inc." autoComplete="organization" />
        <FormField
          name="email"
          type="email"
          label={text('Email Address*')}
          placeholder="kim@example.com"
          autoComplete="username"
        />
        <Box>
          <PasswordField
            name="password"
            label={text('Password')}
            hint={text('8+ characters: upper and lower case, number and special character')}
            placeholder="******"
            autoComplete="new-password"
          />
          <PasswordStrengthBar />
        </Box>
        {WEB_PRESENCE.terms && WEB_PRESENCE.privacy && (
          <Stack direction="row" spacing={0.5} sx={{ flexWrap: 'wrap' }}>
            <span>{text('By Signing up, you agree to our')}</span>
            <WebLink href={WEB_PRESENCE.terms}>{text('Terms of Service')}</WebLink>
            <span>{text('and')}</span>
            <WebLink href={WEB_PRESENCE.privacy}>{text('Privacy Policy')}</WebLink>
          </Stack>
        )}
        <SubmitError />
        <SubmitButton>{text('Create Account')}</SubmitButton>
      </Stack>
      {isHosted && (
        <>
          <Divider sx={{ my: 2 }}>{text('Sign up with')}</Divider>
          <FirebaseSocial />
        </>
      )}
    </Form>
  );
}
