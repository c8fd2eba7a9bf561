/*
 * Uploads a playlist, shares the uploaded copy and then keeps that copy in step with the title and
 * description being edited. An effect starts this once for each `attempt`, and the answers land in
 * `record`, the last stored version. `details` holds what the user types, and `save` sends
 * something only where the two differ. `state` names the request under way, and autosave runs only
 * while it is 'idle'. Without a `record`, `save` and `unshare` send nothing.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { showNotice } from '../../kit/notice';
import { useAfterPause } from '../../kit/use-after-pause';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import {
  importUserPlaylist,
  shareUserPlaylist,
  toShareSourceType,
  toUpload,
  type UserPlaylist,
  unshareUserPlaylist,
  updateUserPlaylist,
} from '../user-playlists';
import type { SharedPlaylistProps } from './edit-playlist-details-dialog';
import { detailChanges, detailsOf, type PlaylistDetails, showDetails } from './playlist-details';

const AUTOSAVE_PAUSE_MS = 700;

/** Puts a playlist on a page of its own while the dialog opens, and saves there what is typed into the dialog. */
export function usePublishing({ playlist, sourceType, cover }: SharedPlaylistProps) {
  const text = useText();
  const [record, setRecord] = useState<UserPlaylist>();
  const [publicUrl, setPublicUrl] = useState<string>();
  const [details, setDetails] = useState<PlaylistDetails>({ title: '', description: '' });
  const [state, setState] = useState<'publishing' | 'saving' | 'unsharing' | 'idle'>('publishing');
  const [error, setError] = useState<string>();
  const [attempt, setAttempt] = useState(1);
  // A ref, because `publish` goes on after an await and must see the value of that moment; a state
  // variable would still hold the one from the render it started in.
  const isClosed = useRef(false);

  const publish = useEffectEvent(async () => {
    const uploadType = toShareSourceType(sourceType);
    if (!uploadType) return setError(text('share.no-source'));
    if (!playlist.id) return setError(text('share.no-id'));
    if (playlist.tracks.length === 0) return setError(text('share.no-tracks'));
    try {
      const imported = await importUserPlaylist(toUpload(playlist, uploadType, cover));
      if (isClosed.current) return;
      setRecord(imported);
      // Set here and not again after sharing, so what is typed while the share request runs is
      // kept.
      setDetails(detailsOf(imported));
      const shared = await shareUserPlaylist(imported.id);
      if (isClosed.current) return;
      setRecord(shared);
      setPublicUrl(shared.publicUrl ?? undefined);
      showDetails(playlist.id, detailsOf(shared));
    } catch (failure) {
      if (!isClosed.current) setError(explainFailure(failure as Error, text) || text('share.not-published'));
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each attempt
  useEffect(() => {
    // The cleanup of the attempt before has set this to true; left so, a second attempt would stop
    // right after its import.
    isClosed.current = false;
    void publish().finally(() => setState('idle'));
    return () => {
      isClosed.current = true;
    };
  }, [attempt]);
  const publishAgain = () => {
    setState('publishing');
    setError(undefined);
    setAttempt(attempt + 1);
  };

  // Before the import there is no title to judge, so the empty start value does not count as
  // missing.
  const isTitleMissing = record !== undefined && !details.title.trim();
  /** Tells by itself when it fails. */
  const save = async (): Promise<void> => {
    if (!record) return;
    if (isTitleMissing) return setError(text('share.title-missing'));
    const changes = detailChanges(details, record);
    if (!changes) return;
    setState('saving');
    setError(undefined);
    try {
      const saved = await updateUserPlaylist(record.id, changes);
      // `details` is left alone: text typed during the request still differs from this record and
      // goes out with a later save.
      setRecord(saved);
      showDetails(playlist.id, detailsOf(saved));
    } catch (failure) {
      const message = explainFailure(failure as Error, text) || text('share.not-saved');
      setError(message);
      showNotice(message, 'error');
    } finally {
      setState('idle');
    }
  };

  // What was typed while something was saved follows once that is back. A failure is tried again with the next change.
  useAfterPause([details, record], AUTOSAVE_PAUSE_MS, () => {
    if (state === 'idle') void save();
  });

  const unshare = async (): Promise<boolean> => {
    if (!record) return false;
    setState('unsharing');
    try {
      await unshareUserPlaylist(record.id);
      showNotice(text('share.unshared'), 'info');
      // The state stays 'unsharing' here, so autosave does not write to the record after it was
      // unshared.
      return true;
    } catch (failure) {
      showNotice(explainFailure(failure as Error, text) || text('share.not-unshared'), 'error');
      setState('idle');
      return false;
    }
  };

  return { record, publicUrl, details, setDetails, isTitleMissing, state, error, publishAgain, save, unshare };
}
