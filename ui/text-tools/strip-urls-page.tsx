/*
 * Offers the options of the tool that strips web addresses: a choice of two modes on cards and a
 * checkbox for e-mail addresses. Both read from the store and write through setOption, which marks
 * the preview as stale, so the layout asks for a new one before anything can be applied.
 */
import BackspaceOutlined from '@mui/icons-material/BackspaceOutlined';
import LinkOffRounded from '@mui/icons-material/LinkOffRounded';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { useText } from '../locales/use-text';
import { ModeCards } from './mode-cards';
import { TextToolLayout } from './text-tool-layout';
import { type StripUrlsMode, useTextToolsStore } from './text-tools-store';

export default function StripUrlsPage() {
  // Leaves canPreview to its default of true, since a mode is chosen from the start and nothing
  // has to be filled in first.
  return (
    <TextToolLayout operation="strip-urls" description="strip-urls.description" fieldDescription="strip-urls.fields">
      <StripUrlsOptions />
    </TextToolLayout>
  );
}

function StripUrlsOptions() {
  const text = useText();
  const { stripUrlsMode, stripEmails, setOption } = useTextToolsStore();
  // The mode picks both messages: "clear-tag" reads strip-urls.clear-tag and
  // strip-urls.clear-tag.description. A further mode needs these two messages and its own entry in
  // the cards below.
  const card = (mode: StripUrlsMode, icon: ReactNode) => ({
    mode,
    icon,
    label: text(`strip-urls.${mode}`),
    description: text(`strip-urls.${mode}.description`),
  });
  return (
    <>
      <Typography variant="caption" component="p" sx={{ marginBottom: 1.5, color: 'text.secondary' }}>
        {text('strip-urls.detects', { example: 'example.com' })}
      </Typography>
      <ModeCards
        label={text('strip-urls.mode')}
        cards={[
          card('remove-url', <LinkOffRounded fontSize="small" />),
          card('clear-tag', <BackspaceOutlined fontSize="small" />),
        ]}
        chosen={stripUrlsMode}
        onChoose={(mode) => setOption('stripUrlsMode', mode)}
      />
      <FormControlLabel
        label={text('strip-urls.emails')}
        control={<Checkbox checked={stripEmails} onChange={(_event, isOn) => setOption('stripEmails', isOn)} />}
        sx={{ marginTop: 1 }}
      />
    </>
  );
}
