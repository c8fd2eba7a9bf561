/*
 * Draws a row of one-character boxes for a code and moves the focus along as the user types or
 * deletes. The characters sit in one state array and the input elements in a ref array with the
 * same indexes, so that a handler can reach the neighbour of its box. Submitting with a gap turns
 * on the error state; submitting a full code empties the row and drops the focus.
 */
import Button from '@mui/material/Button';
import FormHelperText from '@mui/material/FormHelperText';
import Link from '@mui/material/Link';
import OutlinedInput from '@mui/material/OutlinedInput';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { type ChangeEvent, type FormEvent, type KeyboardEvent, useRef, useState } from 'react';
import { AnimateButton } from '../kit/icons/animate-button';
import { useText } from '../locales/use-text';
import { AuthWrapper } from './auth-wrapper';

/**
 * Its length decides how many boxes are drawn. The array is shared by the first render and every
 * reset, so it must not be changed in place.
 */
const EMPTY = ['', '', '', ''];
const SAMPLE_ADDRESS = 'k**m@example.com';

export default function CodeVerificationPage() {
  const [code, setCode] = useState(EMPTY);
  const [isTried, setTried] = useState(false);
  const boxes = useRef<(HTMLInputElement | null)[]>([]);
  const text = useText();
  // Worked out on each render, so the error goes as soon as the last gap is filled, without
  // another submit. It comes back if a box is emptied before then.
  const isInvalid = isTried && code.includes('');

  /** Takes what was typed, on whichever side of the earlier character. */
  function enter(index: number, { nativeEvent }: ChangeEvent) {
    // The event's data holds the inserted text alone, whereas the input's value would mix old and
    // new: typing 7 before a 3 gives the value "73" but the data "7". A deletion has null here,
    // which becomes an empty string.
    const typed = (nativeEvent as InputEvent).data ?? '';
    // One box keeps one character, the last of what came in: "42" leaves "2". After a deletion the
    // slice is empty and so is the box.
    setCode(code.with(index, typed.slice(-1)));
    // A deletion leaves the focus where it is. After the last box there is no next element, and
    // the optional call does nothing.
    if (typed) boxes.current[index + 1]?.focus();
  }

  function stepBack(index: number, event: KeyboardEvent) {
    // The first Backspace in a filled box empties it through enter; the next one finds it empty
    // and goes back. In the first box, index -1 yields undefined and the focus stays.
    if (event.key === 'Backspace' && !code[index]) boxes.current[index - 1]?.focus();
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    const isComplete = !code.includes('');
    setTried(!isComplete);
    if (!isComplete) return;
    setCode(EMPTY);
    for (const box of boxes.current) box?.blur();
  }

  return (
    <AuthWrapper>
      <Stack component="form" spacing={3} onSubmit={submit}>
        <Stack spacing={1}>
          <Typography variant="h3" component="h1">
            {text('Enter Verification Code')}
          </Typography>
          <Typography color="textSecondary">{text('We send you on mail.')}</Typography>
        </Stack>
        <Typography>
          {text('We sent a code to {address}', {
            address: maskAddress(localStorage.getItem('email') ?? '') || SAMPLE_ADDRESS,
          })}
        </Typography>
        <Stack direction="row" spacing={2}>
          {code.map((character, index) => (
            <OutlinedInput
              // biome-ignore lint/suspicious/noArrayIndexKey: a box is its place
              key={index}
              type="tel"
              value={character}
              error={isInvalid}
              autoFocus={index === 0}
              inputRef={(box) => {
                // React passes null when the input goes away, which is why the readers of this
                // array use optional calls.
                boxes.current[index] = box;
              }}
              onChange={(event) => enter(index, event)}
              onKeyDown={(event) => stepBack(index, event)}
              slotProps={{ input: { 'aria-label': text('Digit {number}', { number: index + 1 }), style: CENTRED } }}
            />
          ))}
        </Stack>
        {isInvalid && <FormHelperText error>{text('OTP must be exactly 4 digits')}</FormHelperText>}
        <AnimateButton>
          <Button type="submit" fullWidth size="large" variant="contained">
            {text('Continue')}
          </Button>
        </AnimateButton>
        <Stack direction="row" sx={{ justifyContent: 'space-between', alignItems: 'baseline', gap: 2 }}>
          <Typography>{text('Did not receive the email? Check your spam filter, or')}</Typography>
          <Link component="span" sx={{ cursor: 'pointer', whiteSpace: 'nowrap' }}>
            {text('Resend code')}
          </Link>
        </Stack>
      </Stack>
    </AuthWrapper>
  );
}

const CENTRED = { textAlign: 'center' } as const;

/** Keeps the first character, the one before the "@" and everything after: "kim@example.com" is "k*m@example.com". */
function maskAddress(address: string): string {
  return address.replace(/(?<=.)[^@](?=[^@]+@)/g, '*');
}
