/*
 * Sorts a song's links into categories and shows one category at a time as chips under a row of
 * tabs. The chosen category lives in this component only. A click passes through one function that
 * checks the address, logs the click and opens the page, in that order.
 */
import OpenInNewRounded from '@mui/icons-material/OpenInNewRounded';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { hasHostedCloud } from '../../config/build-settings';
import { ListMessage } from '../../kit/answers/list-message';
import { isWebAddress, openExternalUrl } from '../../kit/open-external-url';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import type { UniversalPlaylistTrack } from '../playlist';
import { groupTrackLinks, LINK_CATEGORY_LABELS, type LinkCategory } from './group-track-links';

/** Where a song can be bought, streamed or downloaded. */
export function TrackLinksPanel({ track }: { track: UniversalPlaylistTrack }) {
  const text = useText();
  const [chosen, choose] = useState<LinkCategory>('recordPools');
  // A song without links passes undefined here. The code below relies on getting a list, perhaps
  // empty, for each labelled category.
  const groups = groupTrackLinks(track.links?.categories);
  const label = text(LINK_CATEGORY_LABELS.find(([category]) => category === chosen)?.[1] ?? 'track-panel.links');

  // With nothing in any category the tabs give way to a message. It speaks of the cloud only if
  // the song has no links object and the build has no hosted cloud.
  if (LINK_CATEGORY_LABELS.every(([category]) => groups[category].length === 0)) {
    return <ListMessage>{text(track.links || hasHostedCloud ? 'links.none' : 'links.needs-cloud')}</ListMessage>;
  }
  // An address that fails the check is neither opened nor logged as a click. The warning names the
  // protocol if the address can be parsed, such as "ftp:", and otherwise the whole text. A link
  // without an address arrives as an empty string and ends up in the second case.
  const open = (name: string, address: string) => {
    if (!isWebAddress(address)) {
      const [reason, what] = URL.canParse(address) ? ['protocol', new URL(address).protocol] : ['URL', address];
      console.warn(`Invalid ${reason} attempted:`, what);
      return;
    }
    analytics.logTrackLinkClick(chosen, name);
    openExternalUrl(address);
  };
  // Empty categories keep their tab with a count of 0, and choosing one shows a line saying so.
  return (
    <>
      <Tabs value={chosen} onChange={(_event, category) => choose(category)} variant="scrollable">
        {LINK_CATEGORY_LABELS.map(([category, name]) => (
          <Tab
            key={category}
            value={category}
            label={text('links.category', { category: text(name), count: groups[category].length })}
          />
        ))}
      </Tabs>
      <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 1, paddingBlock: 2 }}>
        {groups[chosen].map(({ id, name, url }) => (
          <Chip
            key={`${id} ${url}`}
            variant="outlined"
            icon={<OpenInNewRounded fontSize="small" />}
            label={name}
            onClick={() => open(name ?? '', url ?? '')}
          />
        ))}
        {groups[chosen].length === 0 && (
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {text('links.none-of', { category: label.toLowerCase() })}
          </Typography>
        )}
      </Stack>
    </>
  );
}
