/*
 * Brings together the current track, its cue points and loops, its tempo and the actions on them,
 * and hands them to the player's components through a context. It also owns which editor and which
 * menu are open; components below open them with functions from the same context. Changes made in
 * an editor go out through the edits or the actions, and the markers come back through the hook
 * that lists them. The editor looks up its marker in that list at every render.
 */
import { createContext, type MouseEvent, type ReactNode, useContext, useState } from 'react';
import type { CuePointView, LoopView } from '../../../common/dj';
import { type PlayerTrack, useMediaPlayerStore } from '../media-player-store';
import { useDjBeatgrid } from '../use-dj-beatgrid';
import { CuePointEditor } from './cue-point-editor';
import { LoopEditor } from './loop-editor';
import { takenCueColors } from './marker-colors';
import { MarkerContextMenu, type MarkerTarget } from './marker-context-menu';
import type { MarkerAnchor } from './marker-popover';
import { useDjCuePoints } from './use-dj-cue-points';
import { type MarkerActions, useMarkerActions } from './use-marker-actions';

/**
 * Keeps the id and not the marker, so the editor gets the marker as it now is, and disappears once
 * the marker has left the list.
 */
type OpenEditor = { type: 'cue' | 'loop'; id: number; anchor: MarkerAnchor; isUnasked?: boolean };
/**
 * Unlike the editor, the menu holds the marker itself, as it was when the menu was opened.
 */
type OpenMenu = { target: MarkerTarget; position: { left: number; top: number } };

interface PlayerMarkersValue extends ReturnType<typeof useDjCuePoints>, MarkerActions {
  track: PlayerTrack | undefined;
  /** The tempo that loops are counted by. */
  bpm: number | undefined;
  /** An editor that nobody asked for stops nothing: clicks and keys go on to what they are meant for. */
  editCue: (cue: CuePointView, anchor: MarkerAnchor, isUnasked?: boolean) => void;
  editLoop: (loop: LoopView, anchor: MarkerAnchor) => void;
  /** At the pointer. */
  openMenu: (target: MarkerTarget, event: MouseEvent) => void;
}

const PlayerMarkersContext = createContext<PlayerMarkersValue | undefined>(undefined);

/** The cue points and loops of the track in the player, for the waveform, the rail and the keys alike. */
export function usePlayerMarkers(): PlayerMarkersValue {
  const markers = useContext(PlayerMarkersContext);
  // The context has no default value, so using it outside the provider fails here and not later at
  // a missing field.
  if (!markers) throw new Error('Only the player has markers');
  return markers;
}

/** Gives the player its markers, and edits them in small windows over it. */
export function PlayerMarkers({ children }: { children: ReactNode }) {
  const track = useMediaPlayerStore(({ currentTrack }) => currentTrack);
  // The store counts in seconds, markers in milliseconds: 215.4321 becomes 215432.
  const durationMs = useMediaPlayerStore(({ duration }) => Math.round(duration * 1000));
  // Hooks must run at every render, so without a track they get an empty object instead of being
  // skipped.
  const markers = useDjCuePoints(track ?? {});
  // The tempo of the beatgrid goes before the track's own, which is used only if the grid gives
  // none.
  const bpm = useDjBeatgrid(track ?? {})?.bpm ?? track?.bpm;
  const actions = useMarkerActions(markers, bpm);
  const [editor, setEditor] = useState<OpenEditor>();
  const [menu, setMenu] = useState<OpenMenu>();
  // The edits may be undefined, hence the optional calls below, which then do nothing.
  const { cuePoints, loops, edits } = markers;

  const closeEditor = () => setEditor(undefined);
  // Whether the editor was asked for is part of its key as well, so asking for one that opened
  // unasked mounts it afresh, with new drafts.
  const editCue = ({ id }: CuePointView, anchor: MarkerAnchor, isUnasked = false) =>
    setEditor({ type: 'cue', id, anchor, isUnasked });
  const editLoop = ({ id }: LoopView, anchor: MarkerAnchor) => setEditor({ type: 'loop', id, anchor });
  const openMenu = (target: MarkerTarget, event: MouseEvent) => {
    // Holds back what the browser would do by itself, such as showing its own menu on a right
    // click.
    event.preventDefault();
    setMenu({ target, position: { left: event.clientX, top: event.clientY } });
  };

  // False, or undefined if the marker is gone; either way no editor is drawn. The object comes
  // from the list itself, so comparing by identity is enough to leave it out when the taken
  // colours are gathered.
  const editedCue = editor?.type === 'cue' && cuePoints.find(({ id }) => id === editor.id);
  const editedLoop = editor?.type === 'loop' && loops.find(({ id }) => id === editor.id);

  return (
    <PlayerMarkersContext value={{ ...markers, ...actions, track, bpm, editCue, editLoop, openMenu }}>
      {children}
      {editor && editedCue && (
        <CuePointEditor
          key={`${editedCue.id} ${editor.isUnasked}`}
          cuePoint={editedCue}
          anchor={editor.anchor}
          isUnasked={editor.isUnasked}
          disabledColors={takenCueColors(cuePoints.filter((cue) => cue !== editedCue))}
          onClose={closeEditor}
          onSave={(updates) => {
            // Not awaited: the editor closes without waiting for the answer of the main process.
            void edits?.updateCuePoint(editedCue.id, updates);
            closeEditor();
          }}
          onDelete={() => {
            void edits?.removeCuePoint(editedCue.id);
            closeEditor();
          }}
        />
      )}
      {editor && editedLoop && (
        <LoopEditor
          key={editedLoop.id}
          loop={editedLoop}
          anchor={editor.anchor}
          bpm={bpm}
          durationMs={durationMs}
          onPreviewBounds={(bounds, edge) => actions.previewLoopBounds(editedLoop, bounds, edge)}
          onCommitBounds={(bounds) => actions.resizeLoop(editedLoop, bounds)}
          onToggleActive={() => void edits?.updateLoop(editedLoop.id, { isActive: !editedLoop.isActive })}
          onDelete={() => {
            // The editor does not close itself after a delete, so the open state is cleared here.
            actions.removeLoop(editedLoop);
            closeEditor();
          }}
          onSave={(name) => {
            // The loop editor has no separate way to close: the done button, Enter and a click
            // outside all end here.
            actions.renameLoop(editedLoop, name);
            closeEditor();
          }}
        />
      )}
      {menu && (
        <MarkerContextMenu
          target={menu.target}
          anchorPosition={menu.position}
          onClose={() => setMenu(undefined)}
          onCueJump={actions.jumpToCue}
          onCueMoveToPlayhead={actions.moveCueToPlayhead}
          onCueEdit={(cue) => editCue(cue, menu.position)}
          onCueDelete={({ id }) => void edits?.removeCuePoint(id)}
          onLoopToggle={actions.toggleLoop}
          onLoopEdit={(loop) => editLoop(loop, menu.position)}
          onLoopDelete={actions.removeLoop}
        />
      )}
    </PlayerMarkersContext>
  );
}
