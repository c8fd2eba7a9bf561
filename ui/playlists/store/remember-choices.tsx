import type { PlaylistTrackAssociation } from '../../../common/playlists';
import { Refusal } from '../../../common/refusal';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import { FailureText } from '../../locales/failure-text';
import type { UniversalPlaylistTrack } from '../playlist';
import { selectionIn } from './match-list';

/**
 * Has the library remember what the user chose between two states of a playlist, so that it is chosen wherever the songs
 * come again. Nobody waits for it: the playlist on screen has the choice already.
 */
export function rememberChoices(before: UniversalPlaylistTrack[], after: UniversalPlaylistTrack[]): void {
  const choices = changedChoices(before, after);
  if (choices.length === 0) return;
  void remember(choices);
}

async function remember(choices: PlaylistTrackAssociation[]): Promise<void> {
  const isRemembered = await askMain('playlist-association:upsert', choices).catch((error) => {
    console.error('The chosen files were not remembered:', error);
    return false;
  });
  if (!isRemembered) showNotice(<FailureText failure={new Refusal('choices-not-remembered')} />, 'error');
}

/** The songs stand in the same places in both. */
function changedChoices(before: UniversalPlaylistTrack[], after: UniversalPlaylistTrack[]): PlaylistTrackAssociation[] {
  return after.flatMap(({ id: playlistTrackId, matchData }, place) => {
    const previous = before[place]?.matchData;
    if (!matchData || matchData === previous) return [];
    const chosen = selectionIn(previous?.matches);
    return matchData.matches
      .filter(({ id, isSelected }) => chosen.get(id) !== isSelected)
      .map(({ id, isSelected }) => ({ playlistTrackId, localTrackId: id, isSelected }));
  });
}
