/*
 * Offers the browser, a copied link or a typed code as ways to connect the account. The first two
 * only call back to the owner, which tells through isWaiting that a sign-in is awaited. The code
 * is handled here: CodeForm tidies it with readConnectCode, sends it with verifyBrivoraCode and
 * calls onConnected when the answer says connected. The panel does not hide itself afterwards; the
 * owner has to read the status again and replace it.
 */
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Divider from '@mui/material/Divider';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { type FormEvent, useState } from 'react';
import { Waiting } from '../../kit/answers/waiting';
import { MainCard } from '../../kit/cards/main-card';
import { BrivoraIcon } from '../../kit/icons/brand-icons';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { verifyBrivoraCode } from '../brivora-resource';
import { readConnectCode } from './connect-code';

interface ConnectPanelProps {
  /** The user was sent to their browser to sign in. */
  isWaiting: boolean;
  onOpenBrowser: () => void;
  /**
   * Has to deal with its own failures and resolve all the same: the spinner on the copy button
   * ends only after that.
   */
  onCopyLink: () => Promise<void>;
  /** A code was taken. */
  onConnected: () => void;
}

/** The three ways to connect the user's account of the events service. */
export function BrivoraConnectPanel({ isWaiting, onOpenBrowser, onCopyLink, onConnected }: ConnectPanelProps) {
  const text = useText();
  const [isCopying, setCopying] = useState(false);
  const copy = async () => {
    setCopying(true);
    await onCopyLink();
    setCopying(false);
  };
  return (
    <MainCard sx={{ width: '100%', maxWidth: 420, marginInline: 'auto', marginBlock: 3 }}>
      <Box sx={{ display: 'flex', flexDirection: 'column', alignItems: 'center', gap: 1.5, textAlign: 'center' }}>
        <BrivoraIcon sx={{ fontSize: 56 }} />
        <Typography variant="h4" component="h2">
          {text('brivora-events')}
        </Typography>
        <Typography sx={{ color: 'text.secondary' }}>{text('events.connect.why')}</Typography>
        <Button variant="contained" size="large" fullWidth onClick={onOpenBrowser} sx={{ marginTop: 1 }}>
          {text('events.connect.browser')}
        </Button>
        <Button size="small" loading={isCopying} loadingPosition="start" onClick={() => void copy()}>
          {text('events.connect.copy')}
        </Button>
        {isWaiting && <Waiting>{text('events.connect.waiting')}</Waiting>}
        <Divider flexItem>{text('events.connect.or')}</Divider>
        <CodeForm onConnected={onConnected} />
      </Box>
    </MainCard>
  );
}

function CodeForm({ onConnected }: Pick<ConnectPanelProps, 'onConnected'>) {
  const text = useText();
  const [typed, setTyped] = useState('');
  // Empty means no failure. The text decides both the error colour of the field and the words
  // below it.
  const [failure, setFailure] = useState('');
  const [isVerifying, setVerifying] = useState(false);
  const isBlank = typed.trim() === '';

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // ' harb-7k2m9q ' becomes 'HARB-7K2M9Q', while 'HARB-7K2M9' is one sign short and gives
    // undefined, so nothing is sent for it.
    const code = readConnectCode(typed);
    // A usable code clears the message of the last try before the new one starts. A blank field
    // gets no complaint either, only text that cannot be a code.
    setFailure(code || isBlank ? '' : text('events.connect.no-code'));
    // A second submit while the first is under way would send the same code twice.
    if (!code || isVerifying) return;
    setVerifying(true);
    try {
      if ((await verifyBrivoraCode(code)).connected) onConnected();
    } catch (error) {
      // An empty explanation would look like no failure at all, so the general text for a refused
      // code takes its place.
      setFailure(explainFailure(error as Error, text) || text('reason.brivora-code-refused', { words: '' }));
    }
    // Reached after a failure too, since the catch above throws nothing on, so the user can try
    // again.
    setVerifying(false);
  };
  return (
    <Box component="form" noValidate onSubmit={submit} sx={{ display: 'flex', gap: 1, width: '100%' }}>
      <TextField
        size="small"
        fullWidth
        placeholder="HARB-XXXXXX"
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        error={failure !== ''}
        helperText={failure}
        slotProps={{
          htmlInput: {
            'aria-label': text('events.connect.code'),
            autoComplete: 'off',
            spellCheck: false,
            style: { textTransform: 'uppercase', letterSpacing: '0.15em' },
          },
        }}
      />
      <Button
        type="submit"
        variant="outlined"
        disabled={isBlank}
        loading={isVerifying}
        loadingPosition="start"
        sx={{ flexShrink: 0, alignSelf: 'start' }}
      >
        {text('events.connect.submit')}
      </Button>
    </Box>
  );
}
