import Box from '@mui/material/Box';
import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';
import type { ComponentType } from 'react';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import type { ExpansionTab, UniversalPlaylistTrack } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { LocalMatchesTable } from './local-matches-table';
import { TrackDetailsPanel } from './track-details-panel';
import { TrackDownloadPanel } from './track-download-panel';
import { TrackLinksPanel } from './track-links-panel';

type Panel = ComponentType<{ track: UniversalPlaylistTrack }>;

const TABS: Record<ExpansionTab, { label: MessageKey; Panel: Panel }> = {
  matches: { label: 'track-panel.matches', Panel: LocalMatchesTable },
  links: { label: 'track-panel.links', Panel: TrackLinksPanel },
  details: { label: 'track-panel.details', Panel: TrackDetailsPanel },
  download: { label: 'track-panel.download', Panel: TrackDownloadPanel },
};

/** All about one song of a playlist. The tab that was open last comes back with it. */
export function TrackExpansionPanel({ track }: { track: UniversalPlaylistTrack }) {
  const text = useText();
  const { id, name, expansionTab = 'matches' } = track;
  const { Panel } = TABS[expansionTab];
  return (
    <Box sx={{ display: 'flex', gap: 2, paddingBlock: 1.5 }}>
      <ToggleButtonGroup
        exclusive
        orientation="vertical"
        size="small"
        value={expansionTab}
        aria-label={text('track-panel.name', { name })}
        onChange={(_event, tab) => tab && usePlaylistStore.getState().setTrackExpansionTab(id, tab)}
        sx={{ flexShrink: 0, alignSelf: 'start' }}
      >
        {Object.entries(TABS).map(([tab, { label }]) => (
          <ToggleButton key={tab} value={tab} sx={{ justifyContent: 'start', textTransform: 'none' }}>
            {text(label)}
          </ToggleButton>
        ))}
      </ToggleButtonGroup>
      <Box sx={{ flexGrow: 1, minWidth: 0 }}>
        <Panel track={track} />
      </Box>
    </Box>
  );
}
