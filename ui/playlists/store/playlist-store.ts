import { create } from 'zustand';
import type { FoundTrack, SerializedTrack } from '../../../common/library';
import { onOtherUser } from '../../accounts/auth-store';
import type { PoolSearchResult, VariantDownloadStatus } from '../../dj-pools/track-downloads';
import { searchAnswered, searchFailed, searchStarted, variantDownloading } from '../../dj-pools/track-downloads';
import type { ResourceResponse, TrackLinks } from '../cloud-records';
import type { ExpansionTab, TrackMatch, TrackMatchData, UniversalPlaylist, UniversalPlaylistTrack } from '../playlist';
import { toPlaylist, toTracks } from './from-response';
import { addMatch, changeMatches, listMatches, select, startsSelected, withoutFiles } from './match-list';
import { type Handover, newTracks, takeInNewer, toHandover } from './newer-list';
import { rememberChoices } from './remember-choices';
import { findTrack, replaceTracks, withOwnIds } from './track-list';

interface PlaylistState {
  /** The one playlist that the window shows. It stays here after its screen, until another one opens. */
  selectedPlaylist?: UniversalPlaylist;
  /** The user has changed it since it was opened. */
  isSelectedPlaylistModified: boolean;
  /** What its source said last. */
  handover?: Handover;
  /** As the DJ programs got it last, since it was opened. */
  exported?: Handover;
}

/** An action that names a track does nothing when the playlist does not have it. */
interface PlaylistActions {
  /** Opens a playlist. With the id of the open one, it takes in what its source says now: see `takeInNewer`. */
  createPlaylist(playlist: UniversalPlaylist): void;
  /** Opens a playlist whose source sends its songs in pages. */
  createPlaylistFromResponse(response: ResourceResponse): void;
  /** Songs that the playlist had already, or that the user has removed, do not come again. */
  appendTracksToPlaylist(page: ResourceResponse): void;
  clearPlaylist(): void;
  getOrFindPlaylist(id?: string): UniversalPlaylist | undefined;
  updatePlaylist(
    changes: Partial<Pick<UniversalPlaylist, 'name' | 'description'>>,
    id?: string,
    options?: { markModified?: boolean },
  ): void;

  markExported(): void;

  removeTrack(trackId: string): void;
  /** Tracks that are not named go. */
  reorderToNewSequence(trackIds: readonly string[]): void;
  setTrackExpansionTab(trackId: string, tab: ExpansionTab): void;
  updateTrackLinks(links: Record<string, TrackLinks>): void;

  /** What the library has, by the ids of the songs: many at once, since each change draws the table anew. */
  setTrackMatches(found: ReadonlyMap<string, TrackMatch[]>): void;
  /** Says whether the file is new in the list. */
  addTrackMatch(trackId: string, file: FoundTrack, isSelected: boolean): boolean;
  /** Takes this file for the song and no other. */
  selectOnly(trackId: string, file: FoundTrack): void;
  updateTrackMatch(trackId: string, fileId: number, changes: Partial<TrackMatch>): void;
  /** Brings files up to date that were edited in the library. */
  updateFiles(update: (file: SerializedTrack) => SerializedTrack): void;
  /** Files that have left the library. */
  dropFiles(fileIds: readonly number[]): void;
  /** Every song is searched for anew, as if it had just come. */
  forgetFiles(): void;

  toggleTrackMatch(trackId: string, fileId: number): void;
  toggleAllTrackMatches(trackId: string, isSelected: boolean): void;
  /** For the whole playlist. Nobody looks at each file then, so other songs of a like name stay out. */
  selectAllMatches(isSelected: boolean): void;

  setTrackDownloadLoading(trackId: string): void;
  setTrackDownloadResult(trackId: string, candidates: PoolSearchResult[]): void;
  setTrackDownloadError(trackId: string, error: string): void;
  setTrackDownloadStatus(trackId: string, variantKey: string, status: VariantDownloadStatus): void;
  clearTrackDownload(trackId: string): void;
}

type TrackChange = (track: UniversalPlaylistTrack) => UniversalPlaylistTrack;
type MatchChange = (data: TrackMatchData) => TrackMatchData;

export const usePlaylistStore = create<PlaylistState & PlaylistActions>()((set, get) => {
  const tracks = () => get().selectedPlaylist?.tracks ?? [];
  const isOpen = (id: string) => get().selectedPlaylist?.id === id;

  const open = (opened: UniversalPlaylist) => {
    const playlist = { ...opened, tracks: withOwnIds(opened.tracks) };
    set({
      selectedPlaylist: playlist,
      handover: toHandover(playlist),
      exported: undefined,
      isSelectedPlaylistModified: false,
    });
  };

  /** Returns whether anything is different now. */
  const change = (trackIds: Iterable<string>, toChanged: TrackChange, { isByUser = false } = {}): boolean => {
    const { selectedPlaylist } = get();
    if (!selectedPlaylist) return false;
    const changed = replaceTracks(selectedPlaylist.tracks, trackIds, toChanged);
    if (changed === selectedPlaylist.tracks) return false;
    set({
      selectedPlaylist: { ...selectedPlaylist, tracks: changed },
      ...(isByUser && { isSelectedPlaylistModified: true }),
    });
    return true;
  };

  /** Changes what the user wants, which holds wherever the song comes again. */
  const choose = (trackIds: Iterable<string>, toChosen: TrackChange): boolean => {
    const before = tracks();
    const isChanged = change(trackIds, toChosen, { isByUser: true });
    if (isChanged) rememberChoices(before, tracks());
    return isChanged;
  };

  const setDownload = (trackId: string, next: (data: UniversalPlaylistTrack['downloadData']) => typeof data) =>
    void change([trackId], (track) => ({ ...track, downloadData: next(track.downloadData) }));

  return {
    isSelectedPlaylistModified: false,

    createPlaylist(playlist) {
      const { selectedPlaylist, handover } = get();
      if (selectedPlaylist?.id !== playlist.id || !handover) return open(playlist);
      const newer = { ...playlist, tracks: withOwnIds(playlist.tracks) };
      set({ selectedPlaylist: takeInNewer(selectedPlaylist, handover, newer), handover: toHandover(newer) });
    },
    createPlaylistFromResponse(response) {
      if (isOpen(response.data.id)) get().appendTracksToPlaylist(response);
      else open(toPlaylist(response));
    },
    appendTracksToPlaylist(page) {
      const { selectedPlaylist, handover } = get();
      if (!selectedPlaylist || !handover) {
        console.warn('No selected playlist to append tracks to');
        return;
      }
      const added = newTracks(handover, toTracks(page));
      if (added.length === 0) return;
      set({
        selectedPlaylist: { ...selectedPlaylist, tracks: [...selectedPlaylist.tracks, ...added] },
        handover: { ...handover, trackIds: [...handover.trackIds, ...added.map(({ id }) => id)] },
      });
    },
    clearPlaylist: () => set({ selectedPlaylist: undefined, handover: undefined, isSelectedPlaylistModified: false }),
    getOrFindPlaylist: (id) => (id === undefined || isOpen(id) ? get().selectedPlaylist : undefined),
    updatePlaylist(changes, id, { markModified = true } = {}) {
      const playlist = get().getOrFindPlaylist(id);
      if (!playlist) return;
      set({ selectedPlaylist: { ...playlist, ...changes }, ...(markModified && { isSelectedPlaylistModified: true }) });
    },

    markExported() {
      const { selectedPlaylist } = get();
      set({ exported: selectedPlaylist && toHandover(selectedPlaylist) });
    },

    removeTrack: (trackId) => get().reorderToNewSequence(tracks().flatMap(({ id }) => (id === trackId ? [] : [id]))),
    reorderToNewSequence(trackIds) {
      const { selectedPlaylist } = get();
      if (!selectedPlaylist) return;
      const ordered = trackIds.flatMap((id) => findTrack(selectedPlaylist.tracks, id) ?? []);
      set({ selectedPlaylist: { ...selectedPlaylist, tracks: ordered }, isSelectedPlaylistModified: true });
    },
    setTrackExpansionTab: (trackId, expansionTab) =>
      void change([trackId], (track) => (track.expansionTab === expansionTab ? track : { ...track, expansionTab })),
    updateTrackLinks: (links) =>
      void change(Object.keys(links), (track) => ({ ...track, links: links[track.id] ?? track.links })),

    setTrackMatches: (found) =>
      void change(found.keys(), (track) => ({ ...track, matchData: listMatches(found.get(track.id) ?? []) })),
    addTrackMatch: (trackId, file, isSelected) =>
      choose([trackId], (track) => {
        const matchData = addMatch(track.matchData, file, isSelected);
        return matchData ? { ...track, matchData } : track;
      }),
    selectOnly: (trackId, file) =>
      void choose([trackId], (track) => {
        const listed = addMatch(track.matchData, file, true) ?? track.matchData;
        return listed ? { ...track, matchData: select(listed, ({ id }) => id === file.id) } : track;
      }),
    updateTrackMatch: (trackId, fileId, changes) =>
      void change(
        [trackId],
        inMatches((data) => changeMatches(data, (match) => (match.id === fileId ? { ...match, ...changes } : match))),
        { isByUser: true },
      ),
    updateFiles: (update) =>
      void change(
        tracks().map(({ id }) => id),
        inMatches((data) =>
          changeMatches(data, (match) => {
            const updated = update(match);
            return updated === match ? match : { ...match, ...updated };
          }),
        ),
      ),
    dropFiles: (fileIds) =>
      void change(
        tracks().map(({ id }) => id),
        inMatches((data) => withoutFiles(data, fileIds)),
      ),
    forgetFiles: () =>
      void change(
        tracks().map(({ id }) => id),
        ({ matchData: _files, ...track }) => track,
      ),

    toggleTrackMatch: (trackId, fileId) =>
      void choose(
        [trackId],
        inMatches((data) => select(data, ({ id, isSelected }) => (id === fileId ? !isSelected : isSelected))),
      ),
    toggleAllTrackMatches: (trackId, isSelected) =>
      void choose(
        [trackId],
        inMatches((data) => select(data, () => isSelected)),
      ),
    selectAllMatches: (isSelected) =>
      void choose(
        tracks().map(({ id }) => id),
        inMatches((data) => select(data, (file) => isSelected && (file.isSelected || startsSelected(file)))),
      ),

    setTrackDownloadLoading: (trackId) => setDownload(trackId, searchStarted),
    setTrackDownloadResult: (trackId, candidates) => setDownload(trackId, (data) => searchAnswered(data, candidates)),
    setTrackDownloadError: (trackId, error) => setDownload(trackId, (data) => searchFailed(data, error)),
    setTrackDownloadStatus: (trackId, variantKey, status) =>
      setDownload(trackId, (data) => variantDownloading(data, variantKey, status)),
    clearTrackDownload: (trackId) => setDownload(trackId, () => undefined),
  };
});

// The next user opens it as its source has it.
onOtherUser(() => usePlaylistStore.getState().clearPlaylist());

/** A change of a song's files, where it has a list of them. */
function inMatches(toChanged: MatchChange): TrackChange {
  return (track) => {
    const matchData = track.matchData && toChanged(track.matchData);
    return matchData === track.matchData ? track : { ...track, matchData };
  };
}
