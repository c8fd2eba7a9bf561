/*
 * Lets the user choose how the change-case tool rewrites letters, inside the layout that the text
 * tools share. The chosen mode lives in the text tools store, not in the page, so the cards read
 * it there and write it back through setOption.
 */
import Typography from '@mui/material/Typography';
import { useText } from '../locales/use-text';
import { ModeCards } from './mode-cards';
import { TextToolLayout } from './text-tool-layout';
import { type ChangeCaseMode, useTextToolsStore } from './text-tools-store';

/**
 * Fixed samples, not results of the conversion, so a change to its rules has to be repeated here
 * by hand. Each text is also a React key and must be unique within its mode.
 */
const EXAMPLES: Record<ChangeCaseMode, string[]> = {
  uppercase: ['MIDNIGHT CITY (REMIX)', 'DJ SOLENNE FT. MC ORVO', 'LOST IN THE FIRE'],
  lowercase: ['midnight city (remix)', 'dj solenne ft. mc orvo', 'lost in the fire'],
  titlecase: ['Midnight City (Remix)', 'DJ Solenne ft. MC Orvo', 'Lost in the Fire'],
};

export default function ChangeCasePage() {
  return (
    <TextToolLayout operation="change-case" description="change-case.description" fieldDescription="change-case.fields">
      <CaseModeSelector />
    </TextToolLayout>
  );
}

function CaseModeSelector() {
  const text = useText();
  const mode = useTextToolsStore(({ changeCaseMode }) => changeCaseMode);
  const { setOption } = useTextToolsStore.getState();
  // The message keys are built from the mode's id, so a new mode needs a label and a description
  // under its own name, besides its examples and a place in the list of cards below.
  const card = (id: ChangeCaseMode) => ({
    mode: id,
    label: text(`change-case.${id}`),
    description: text(`change-case.${id}.description`),
    children: (
      <Typography variant="caption" component="span" sx={{ marginTop: 0.5 }}>
        {text('change-case.examples')}
        {EXAMPLES[id].map((example) => (
          <code key={example} style={{ display: 'block' }}>
            {example}
          </code>
        ))}
      </Typography>
    ),
  });
  return (
    <ModeCards
      label={text('change-case.mode')}
      cards={[card('uppercase'), card('lowercase'), card('titlecase')]}
      chosen={mode}
      onChoose={(chosen) => setOption('changeCaseMode', chosen)}
    />
  );
}
