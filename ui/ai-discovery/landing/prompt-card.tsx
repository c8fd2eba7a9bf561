/*
 * Collects the first wish of a conversation and hands it on through the address of the
 * conversation page. The text lives in a draft, which typing and the example chips both fill. The
 * button and the field's key command share one send function, which refuses blank text, and
 * otherwise logs the start, empties the draft and navigates. No request to the service is made
 * here.
 */
import ArrowForwardRounded from '@mui/icons-material/ArrowForwardRounded';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { useDraft } from '../../accounts/drafts';
import { MainCard } from '../../kit/cards/main-card';
import { COMMAND_KEY } from '../../kit/command-key';
import { AiSparkleIcon } from '../../kit/icons/ai-sparkle-icon';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { PromptField } from '../prompt-field';

/** Sent as they stand, so they are in the language that the service knows best. */
const EXAMPLES = [
  '60-minute wedding reception, modern pop and country, no explicit lyrics',
  '2-hour club peak, hip-hop and top-40, mixed recognition',
  'Cocktail hour for a corporate event, jazz and lounge, intimate vibe',
  'Current HipHop',
  '90s Hits',
];

/**
 * Comes out with a single plus sign whether or not COMMAND_KEY ends in one: "Ctrl+" and "Ctrl"
 * both give "Ctrl+Enter".
 */
const SEND_KEYS = `${COMMAND_KEY.replace('+', '')}+Enter`;

/** Takes the wish with which a conversation begins. */
export function PromptCard() {
  const text = useText();
  const navigate = useNavigate();
  const box = useRef<HTMLTextAreaElement>(null);
  const [typed, setTyped] = useDraft('ai/prompt');
  // Changes on an attempt to send, not while typing.
  const [isMissing, setMissing] = useState(false);
  // Checks and sending use the trimmed text, while the field keeps what was typed. Trimming the
  // field's own value would swallow the space after a word as it is typed.
  const prompt = typed.trim();

  const send = () => {
    // The button is disabled without a prompt, so the key command is the way to reach this
    // message. A successful attempt takes it away again.
    setMissing(!prompt);
    if (!prompt) return;
    analytics.logEvent('ai_agents_chat_started', { prompt_length: prompt.length });
    // The constant prompt still holds the text of this render, so the address below is complete
    // although the draft is already empty.
    setTyped('');
    // Encoded because the wish is free text: in "R&B" a bare & would end the parameter after the
    // R.
    void navigate(`/ai-agents/new?prompt=${encodeURIComponent(prompt)}`);
  };

  return (
    <MainCard sx={{ flexShrink: 0 }}>
      <Stack sx={{ gap: 1.5 }}>
        <Stack direction="row" sx={{ alignItems: 'center', gap: 0.75, color: 'primary.main' }}>
          <AiSparkleIcon fontSize="small" />
          <Typography variant="caption" sx={{ fontWeight: 600 }}>
            {text('ai.label')}
          </Typography>
        </Stack>
        <div>
          <Typography variant="h4" component="h2">
            {text('ai.heading')}
          </Typography>
          <Typography sx={{ color: 'text.secondary' }}>{text('ai.explanation')}</Typography>
        </div>
        <PromptField
          label={text('ai.prompt')}
          placeholder={text('ai.prompt.placeholder')}
          minRows={3}
          inputRef={box}
          value={typed}
          error={isMissing}
          helperText={text(isMissing ? 'ai.prompt.missing' : 'ai.prompt.tip', { keys: SEND_KEYS })}
          onType={setTyped}
          onSend={send}
        />
        <Stack direction="row" sx={{ alignItems: 'center', flexWrap: 'wrap', gap: 1 }}>
          <LightbulbOutlined sx={{ fontSize: 16, color: 'text.secondary' }} />
          <Typography variant="caption" sx={{ color: 'text.secondary' }}>
            {text('ai.examples')}
          </Typography>
          {EXAMPLES.map((example) => (
            <Chip
              key={example}
              size="small"
              variant="outlined"
              label={example.split(',')[0]}
              onClick={() => {
                // Puts in the whole example, though the chip shows just the part before its first
                // comma. Nothing is sent yet, so the user can change it first.
                setTyped(example);
                box.current?.focus();
              }}
            />
          ))}
          <Button
            variant="contained"
            disabled={!prompt}
            endIcon={<ArrowForwardRounded />}
            onClick={send}
            sx={{ marginInlineStart: 'auto' }}
          >
            {text('ai.build')}
          </Button>
        </Stack>
      </Stack>
    </MainCard>
  );
}
