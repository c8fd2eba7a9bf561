import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { Link } from 'react-router';
import { hasHostedCloud } from '../../config/build-settings';
import { NeedsCloud } from '../../kit/answers/needs-cloud';
import { useText } from '../../locales/use-text';
import { useAIAgentsStore } from '../ai-agents-store';
import { PreviousRuns } from './previous-runs';
import { PromptCard } from './prompt-card';

/** Where the user says what music they want, and finds what came of it before. */
export default function AIAgentsLandingPage() {
  const text = useText();
  if (!hasHostedCloud) return <NeedsCloud needs={text('ai.needs-cloud')} />;
  return (
    <Stack sx={{ flexShrink: 0, gap: 2, paddingBottom: 2 }}>
      <UnfinishedConversation />
      <PromptCard />
      <PreviousRuns />
    </Stack>
  );
}

/** Leads back to a conversation that was left before it came to a set. */
function UnfinishedConversation() {
  const text = useText();
  const prompt = useAIAgentsStore(({ history, activePlaylistId }) =>
    activePlaylistId ? undefined : history[0]?.content,
  );
  if (!prompt) return null;
  return (
    <Alert
      severity="info"
      action={
        <Button component={Link} to="/ai-agents/new" size="small" color="inherit">
          {text('continue')}
        </Button>
      }
      sx={{
        '& .MuiAlert-message': { minWidth: 0, overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
      }}
    >
      {text('ai.unfinished', { prompt })}
    </Alert>
  );
}
