import { useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { failureOf } from '../../../common/failures';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { playlistAddress } from '../detail/playlist-address';
import { usePlaylistStore } from '../store/playlist-store';
import { createUniversalPlaylist } from './create-playlist';
import { type Correction, isCorrected, keepCorrections } from './keep-corrections';
import type { ParsedPlaylistTrack, PlaylistParseResult } from './parsed-playlist';

export type PreviewRow = ParsedPlaylistTrack & { id: number };

/** Long lists hold the window for a moment, so it first draws that it is at work. */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** What is read of a file or text, as the user corrects it, until it opens as a playlist. */
export function usePlaylistImport(source: 'file' | 'text') {
  const text = useText();
  const navigate = useNavigate();
  const [result, setResult] = useState<PlaylistParseResult>();
  const [rows, setRows] = useState<PreviewRow[]>([]);
  const [state, setState] = useState<'idle' | 'parsing' | 'importing'>('idle');
  const [error, setError] = useState<string>();
  const latestRead = useRef(0);
  const latestRows = useRef<Correction[]>([]);
  const corrections = rows.map((shown) => ({ read: result?.tracks[shown.id] ?? shown, shown }));

  /** The user would lose something by leaving. */
  const isEdited = state === 'idle' && corrections.some(isCorrected);

  const clear = () => {
    if (corrections.length > 0) latestRows.current = corrections;
    latestRead.current += 1;
    setState('idle');
    setResult(undefined);
    setRows([]);
    setError(undefined);
  };

  /** Takes the place of what was read before. */
  const read = async (parse: () => PlaylistParseResult | Promise<PlaylistParseResult>) => {
    clear();
    const { current } = latestRead;
    setState('parsing');
    await nextFrame();
    if (latestRead.current !== current) return;
    const parsed = await Promise.resolve()
      .then(parse)
      .catch((failure): PlaylistParseResult => ({ tracks: [], format: 'txt', errors: [failureOf(failure)] }));
    if (latestRead.current !== current) return;
    setResult(parsed);
    // Who adds a line to a text does not start again. A file is read as it is.
    const tracks = source === 'text' ? keepCorrections(parsed.tracks, latestRows.current) : parsed.tracks;
    setRows(tracks.map((track, id) => ({ ...track, id })));
    setState('idle');
  };

  const open = async () => {
    setState('importing');
    setError(undefined);
    await nextFrame();
    try {
      const response = createUniversalPlaylist(rows, text('import.playlist-name'), source);
      const { createPlaylistFromResponse, updatePlaylist } = usePlaylistStore.getState();
      createPlaylistFromResponse(response);
      // The file has not what the user corrected.
      if (isEdited) updatePlaylist({});
      analytics.logPlaylistImport(source, rows.length);
      const { id: playlistId } = response.data;
      await navigate(playlistAddress({ sourceType: 'universal', resourceType: 'playlist', playlistId }));
    } catch (failure) {
      console.error('Error importing playlist:', failure);
      setError(explainFailure(failure as Error, text) || text('import.failed.unknown'));
      setState('idle');
    }
  };
  return { result, rows, setRows, state, error, isEdited, clear, read, open };
}

export type PlaylistImport = ReturnType<typeof usePlaylistImport>;
