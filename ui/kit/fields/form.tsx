import VisibilityOff from '@mui/icons-material/VisibilityOffOutlined';
import Visibility from '@mui/icons-material/VisibilityOutlined';
import Alert from '@mui/material/Alert';
import Button, { type ButtonProps } from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import FormControl from '@mui/material/FormControl';
import FormHelperText from '@mui/material/FormHelperText';
import FormLabel from '@mui/material/FormLabel';
import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import OutlinedInput, { type OutlinedInputProps } from '@mui/material/OutlinedInput';
import { type ReactNode, useId, useState } from 'react';
import {
  type FieldValues,
  FormProvider,
  type Path,
  type UseFormReturn,
  useController,
  useFormContext,
} from 'react-hook-form';
import { explainFailure } from '../../locales/explain-failure';
import { useMessage } from '../../locales/use-message';
import { useText } from '../../locales/use-text';
import { AnimateButton } from '../icons/animate-button';

interface FormProps<Values extends FieldValues, Checked extends FieldValues> {
  form: UseFormReturn<Values, unknown, Checked>;
  /** Runs only when every rule holds. What it raises is shown by the form's `SubmitError`. */
  onSubmit: (values: Checked) => Promise<unknown>;
  /** The words for a failure, or the key of a text. Its reason, unless given. */
  describeError?: (error: unknown) => string;
  children: ReactNode;
}

export function Form<Values extends FieldValues, Checked extends FieldValues>({
  form,
  onSubmit,
  describeError,
  children,
}: FormProps<Values, Checked>) {
  const text = useText();

  async function submit(values: Checked) {
    try {
      await onSubmit(values);
    } catch (error) {
      form.setError('root', { message: describeError?.(error) ?? explainFailure(error as Error, text) });
    }
  }

  return (
    <FormProvider {...form}>
      <form noValidate onSubmit={form.handleSubmit(submit)}>
        {children}
      </form>
    </FormProvider>
  );
}

/** Checks a field that the user has left once more, because another one that its rule looks at has changed. */
export function recheck<Values extends FieldValues>(form: UseFormReturn<Values>, name: Path<Values>): void {
  if (form.getFieldState(name).isTouched) void form.trigger(name);
}

/** Why the last submit failed. */
export function SubmitError() {
  const { errors } = useFormContext().formState;
  const message = useMessage();
  return errors.root && <Alert severity="error">{message(errors.root.message)}</Alert>;
}

interface FieldFrameProps {
  id: string;
  label: string;
  /** The broken rule, else what helps to fill the field in. */
  help?: ReactNode;
  isInvalid?: boolean;
  isDisabled?: boolean;
  children: ReactNode;
}

/** Puts the label above a field and its help below. */
export function FieldFrame({ id, label, help, isInvalid, isDisabled, children }: FieldFrameProps) {
  return (
    <FormControl fullWidth error={isInvalid} disabled={isDisabled}>
      <FormLabel htmlFor={id} sx={{ mb: 1 }}>
        {label}
      </FormLabel>
      {children}
      {help && <FormHelperText id={`${id}-help`}>{help}</FormHelperText>}
    </FormControl>
  );
}

interface FieldProps extends Omit<OutlinedInputProps, 'name' | 'label' | 'error'> {
  name: string;
  label: string;
  /** Stands below the field while none of its rules is broken. */
  hint?: ReactNode;
}

/** A text field of the form around it, with the first broken rule below. */
export function FormField({ name, label, hint, onChange, onBlur, ...input }: FieldProps) {
  const { field, fieldState } = useController({ name });
  const message = useMessage();
  const id = useId();
  const help = message(fieldState.error?.message) ?? hint;

  return (
    <FieldFrame id={id} label={label} help={help} isInvalid={fieldState.invalid}>
      <OutlinedInput
        {...input}
        id={id}
        name={name}
        value={field.value}
        inputRef={field.ref}
        aria-describedby={help ? `${id}-help` : undefined}
        onChange={(event) => {
          field.onChange(event);
          onChange?.(event);
        }}
        onBlur={(event) => {
          field.onBlur();
          onBlur?.(event);
        }}
      />
    </FieldFrame>
  );
}

export function PasswordField(props: FieldProps) {
  const [isVisible, setVisible] = useState(false);
  const text = useText();
  return (
    <FormField
      {...props}
      type={isVisible ? 'text' : 'password'}
      endAdornment={
        <InputAdornment position="end">
          <IconButton
            aria-label={text('toggle password visibility')}
            edge="end"
            disabled={props.disabled}
            onClick={() => setVisible(!isVisible)}
            // The caret stays in the field.
            onMouseDown={(event) => event.preventDefault()}
          >
            {isVisible ? <Visibility /> : <VisibilityOff />}
          </IconButton>
        </InputAdornment>
      }
    />
  );
}

/** The form's main button. It is busy from the submit until the work is done. */
export function SubmitButton({ disabled, children, ...button }: ButtonProps) {
  const { isSubmitting } = useFormContext().formState;
  const isDisabled = disabled || isSubmitting;
  return (
    <AnimateButton disabled={isDisabled}>
      <Button
        fullWidth
        size="large"
        variant="contained"
        {...button}
        type="submit"
        // A field left by this press would show its broken rule and push the button away from under the pointer.
        onMouseDown={(event) => event.preventDefault()}
        disabled={isDisabled}
        startIcon={isDisabled && <CircularProgress size={20} color="inherit" />}
      >
        {children}
      </Button>
    </AnimateButton>
  );
}
