/*
 * Shows a vertical choice of tabs beside the panel of the chosen one. The choice is kept in the
 * playlist store under the song's id and comes back through the track, so this component has no
 * state of its own.
 */
import Box from '@mui/material/Box';
import type { ComponentType } from 'react';
import { OneOf } from '../../kit/fields/one-of';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import type { ExpansionTab, UniversalPlaylistTrack } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { LocalMatchesTable } from './local-matches-table';
import { TrackDetailsPanel } from './track-details-panel';
import { TrackDownloadPanel } from './track-download-panel';
import { TrackLinksPanel } from './track-links-panel';

type Panel = ComponentType<{ track: UniversalPlaylistTrack }>;

/**
 * The record type makes the compiler ask for a label and a panel for each tab. The order of the
 * entries is the order of the choices.
 */
const TABS: Record<ExpansionTab, { label: MessageKey; Panel: Panel }> = {
  matches: { label: 'track-panel.matches', Panel: LocalMatchesTable },
  links: { label: 'track-panel.links', Panel: TrackLinksPanel },
  details: { label: 'track-panel.details', Panel: TrackDetailsPanel },
  download: { label: 'track-panel.download', Panel: TrackDownloadPanel },
};

/**
 * Object.keys is typed as plain strings, hence the cast. It holds as long as the record has no
 * other keys.
 */
const TAB_NAMES = Object.keys(TABS) as ExpansionTab[];

/** All about one song of a playlist. The tab that was open last comes back with it. */
export function TrackExpansionPanel({ track }: { track: UniversalPlaylistTrack }) {
  const text = useText();
  const { id, name, expansionTab = 'matches' } = track;
  // Each tab is a different component, so a switch unmounts the old panel and drops its local
  // state, such as the link category chosen in TrackLinksPanel.
  const { Panel } = TABS[expansionTab];
  return (
    <Box sx={{ display: 'flex', gap: 2, paddingBlock: 1.5 }}>
      <OneOf
        isVertical
        label={text('track-panel.name', { name })}
        value={expansionTab}
        choices={TAB_NAMES.map((tab) => [tab, text(TABS[tab].label)])}
        onChange={(tab) => usePlaylistStore.getState().setTrackExpansionTab(id, tab)}
      />
      <Box sx={{ flexGrow: 1, minWidth: 0 }}>
        <Panel track={track} />
      </Box>
    </Box>
  );
}
