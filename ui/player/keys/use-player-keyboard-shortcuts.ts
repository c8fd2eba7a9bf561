/*
 * Connects the key events of the window with PlayerKeys, which decides what a key does. Each event
 * that is passed on gets a target built at that moment from the stores and the markers, so an
 * action works on the current bank, program and player. One PlayerKeys lasts as long as the
 * component and remembers what is held between key-down and key-up.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { analytics } from '../../services/analytics';
import { useMarkerFeedbackStore } from '../markers/marker-feedback-store';
import { usePlayerMarkers } from '../markers/player-markers';
import { CUE_BANK_SIZE, DJ_APP_LIMITS } from '../markers/use-dj-cue-points';
import { seekPlayer, useMediaPlayerStore } from '../media-player-store';
import { isEditableElement, isMenuOrDialogOpen, isPressedBySpace } from './focus';
import { PlayerKeys, type PlayerKeysTarget } from './player-keys';

/** The keys that work in the whole window while the player is shown. */
export function usePlayerKeyboardShortcuts(): void {
  // Made once by the initializer: a new instance on a later render would forget the held digit,
  // and its release would not stop the song.
  const [keys] = useState(() => new PlayerKeys());
  const markers = usePlayerMarkers();

  // An effect event sees the markers of the latest render, so the listeners need not be attached
  // again when these change.
  const target = useEffectEvent((): PlayerKeysTarget => {
    const { selectedDjApp, cueBank, dismissRailCoachMark } = useDjPreferencesStore.getState();
    return {
      ...markers,
      player: useMediaPlayerStore.getState(),
      // Must stand after the spread, or the jumpToCue of the markers would win and the tip would
      // stay.
      jumpToCue: (cue, method) => {
        // Who jumps by key needs no tip about the keys.
        dismissRailCoachMark();
        markers.jumpToCue(cue, method);
      },
      slotOf: (digit) => {
        // Slots count from 0, digits from 1: in bank 0 digit 1 gives slot 0. Later banks add
        // CUE_BANK_SIZE each.
        const slot = cueBank * CUE_BANK_SIZE + digit - 1;
        const isThere = markers.edits && selectedDjApp && slot < DJ_APP_LIMITS[selectedDjApp].maxCuePoints;
        return isThere ? slot : undefined;
      },
      seek: seekPlayer,
      setLegendOpen: useMarkerFeedbackStore.getState().setLegendOpen,
      onLegendOpened: () => analytics.logPlayerShortcutLegendOpen(),
    };
  });

  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const focused = document.activeElement;
      const { isVisible, currentTrack } = useMediaPlayerStore.getState();
      if (event.defaultPrevented || !isVisible || !currentTrack) return;
      if (isEditableElement(focused) || isMenuOrDialogOpen()) return;
      // A held cue point comes first: the button that was clicked to start the song would stop it.
      if (event.code === 'Space' && isPressedBySpace(focused) && !keys.isPreviewing) return;
      keys.press(event, target());
    };
    // Has none of the conditions of a press: a held cue point must end even if the focus went to a
    // text field meanwhile.
    const release = (event: KeyboardEvent) => keys.release(event, target());
    const releaseAll = () => keys.releaseAll(target());

    document.addEventListener('keydown', press);
    document.addEventListener('keyup', release);
    // Fires also when the page is shown again; releaseAll then does nothing unless a key still
    // counts as held.
    document.addEventListener('visibilitychange', releaseAll);
    window.addEventListener('blur', releaseAll);
    return () => {
      document.removeEventListener('keydown', press);
      document.removeEventListener('keyup', release);
      document.removeEventListener('visibilitychange', releaseAll);
      window.removeEventListener('blur', releaseAll);
    };
  }, [keys]);
}
