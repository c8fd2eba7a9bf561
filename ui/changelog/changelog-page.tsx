/*
 * Lists the release notes as cards in the order of RELEASE_NOTES. ChangelogPage hands one note at
 * a time to ReleaseCard, which turns message keys into words with useText and sends descriptions
 * through renderMarkdownLinks. The notes are fixed data in the program, so the page has no loading
 * state; an empty list gets a message.
 */
import Chip, { type ChipProps } from '@mui/material/Chip';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { ListMessage } from '../kit/answers/list-message';
import { MainCard } from '../kit/cards/main-card';
import { PageHeader } from '../kit/page/page-header';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { formatReleaseDate } from './release-date';
import { RELEASE_NOTES, type ReleaseChange, type ReleaseNote } from './release-notes';
import { renderMarkdownLinks } from './with-links';

/**
 * The Record type asks for an entry for each change type, so a type added in release-notes.ts
 * fails the type check until it has a label and a colour here.
 */
const CHANGE_TYPE_LABELS: Record<ReleaseChange['type'], { label: MessageKey; color: ChipProps['color'] }> = {
  feature: { label: 'changelog.feature', color: 'success' },
  fix: { label: 'changelog.fix', color: 'error' },
  improvement: { label: 'changelog.improvement', color: 'info' },
};

/** What each version of the application has brought. */
export default function ChangelogPage() {
  const text = useText();
  // The empty dependency list ties the logged view to mounting: later renders do not log again.
  useEffect(() => analytics.logChangelogPageView(), []);
  return (
    <>
      <PageHeader description={text('changelog.description')} />
      {RELEASE_NOTES.length === 0 && <ListMessage>{text('changelog.none')}</ListMessage>}
      <Stack sx={{ flexShrink: 0, gap: 2, maxWidth: 900, paddingBottom: 3 }}>
        {RELEASE_NOTES.map((release) => (
          <ReleaseCard key={release.version} release={release} />
        ))}
      </Stack>
    </>
  );
}

/**
 * The time element keeps the raw date, such as "2026-07-17", for machines beside the formatted
 * day. A description is the React key of its row, so a release must not list the same one twice.
 */
function ReleaseCard({ release: { version, date, summary, changes } }: { release: ReleaseNote }) {
  const text = useText();
  return (
    <MainCard component="article">
      <Typography component="h2" variant="body1" sx={{ display: 'flex', alignItems: 'center', gap: 1.5 }}>
        <Chip size="small" color="primary" label={`v${version}`} />
        <time dateTime={date}>{formatReleaseDate(date)}</time>
      </Typography>
      <Typography sx={{ marginBlock: 1.5, fontWeight: 'bold' }}>{text(summary)}</Typography>
      <Divider />
      <Stack component="ul" sx={{ gap: 1, margin: 0, marginTop: 1.5, padding: 0, listStyle: 'none' }}>
        {changes.map(({ type, description }) => {
          const { label, color } = CHANGE_TYPE_LABELS[type];
          return (
            <Stack key={description} component="li" direction="row" sx={{ alignItems: 'baseline', gap: 1.5 }}>
              <Chip
                size="small"
                variant="outlined"
                color={color}
                label={text(label)}
                sx={{ flexShrink: 0, width: 84 }}
              />
              <span>{renderMarkdownLinks(text(description))}</span>
            </Stack>
          );
        })}
      </Stack>
    </MainCard>
  );
}
