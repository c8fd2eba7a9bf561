/*
 * Connects the window's `dj:` requests to the two services behind them. Questions go to
 * `trackData` and their result is returned as it comes. Edits go to `edits`, whose promise is
 * wrapped by a small helper into an answer with `success: true` and the changed marker, if one is
 * left. Nothing is checked or stored here.
 */
import type {
  CuePointEditAnswer,
  CuePointView,
  LoopEditAnswer,
  LoopView,
  MarkerRemovalAnswer,
} from '../../../common/dj';
import { handleWithAuth, unsuccessful } from '../../shell/requests';
import type { MarkerEdits } from './marker-edits';
import type { TrackData } from './track-data';

interface MarkerServices {
  edits: MarkerEdits;
  trackData: TrackData;
}

/**
 * Given to the edits alone: a refused or failed edit comes back as an answer with `success: false`
 * and the error's text, which the editor can show.
 */
const told = { toFailedAnswer: unsuccessful };

/** What the player's editor asks for and changes, and what else the window can know of tracks in the DJ programs. */
export function setupMarkerHandlers({ edits, trackData }: MarkerServices): void {
  handleWithAuth('dj:track:get-data', (_request, trackId) => trackData.getData(trackId));
  handleWithAuth('dj:track:get-cue-points', (_request, trackId) => trackData.getCuePoints(trackId));
  handleWithAuth('dj:track:get-loops', (_request, trackId) => trackData.getLoops(trackId));
  handleWithAuth('dj:track:get-cue-points-by-app', (_request, track) =>
    trackData.getCuePoints(track.trackId, track.djAppSlug),
  );
  handleWithAuth('dj:track:get-loops-by-app', (_request, track) => trackData.getLoops(track.trackId, track.djAppSlug));
  handleWithAuth('dj:apps:get-cue-point-counts', () => trackData.countCuePoints());
  handleWithAuth('dj:analytics:cue-point-stats', () => trackData.getCuePointStats());
  handleWithAuth('dj:track:get-beatgrid', (_request, { trackId, filePath }) =>
    trackData.getBeatgrid(trackId, filePath),
  );

  handleWithAuth('dj:track:add-cue-point', (_request, edit) => withCuePoint(edits.addCuePoint(edit)), told);
  handleWithAuth('dj:track:update-cue-point', (_request, edit) => withCuePoint(edits.updateCuePoint(edit)), told);
  handleWithAuth('dj:track:remove-cue-point', (_request, edit) => removed(edits.removeCuePoint(edit)), told);
  handleWithAuth('dj:track:add-loop', (_request, edit) => withLoop(edits.addLoop(edit)), told);
  handleWithAuth('dj:track:update-loop', (_request, edit) => withLoop(edits.updateLoop(edit)), told);
  handleWithAuth('dj:track:remove-loop', (_request, edit) => removed(edits.removeLoop(edit)), told);
}

/**
 * Takes the promise, not the marker, so that a rejected edit rejects here too and reaches
 * `toFailedAnswer`. The request handlers call these constants later, when the module has long been
 * loaded.
 */
const withCuePoint = async (edit: Promise<CuePointView>): Promise<CuePointEditAnswer> => ({
  success: true,
  cuePoint: await edit,
});

const withLoop = async (edit: Promise<LoopView>): Promise<LoopEditAnswer> => ({ success: true, loop: await edit });

/**
 * There is no marker to return after a removal, but it has to be awaited: otherwise success would
 * be told before a locked loop is refused.
 */
async function removed(removal: Promise<void>): Promise<MarkerRemovalAnswer> {
  await removal;
  return { success: true };
}
