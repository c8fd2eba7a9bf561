/*
 * Leads the user through an export in one dialog that shows a form, the progress or the results,
 * as useExport's view tells. The state of the form and of the export is held above these views, so
 * switching between them loses nothing. The form's playlist goes into start, whose progress and
 * results feed the later views, while its error is handed back to the form.
 */
import Dialog from '@mui/material/Dialog';
import { useEffect } from 'react';
import { analytics } from '../../services/analytics';
import { ExportForm } from './export-form';
import { useExportPreferencesStore } from './export-preferences-store';
import { ExportProgressView } from './export-progress-view';
import { ExportResultsView } from './export-results-view';
import type { ExportTimelineSection, MatchedTrack } from './export-tracks';
import { useExport } from './use-export';
import { useExportForm } from './use-export-form';

interface ExportPlaylistDialogProps {
  open: boolean;
  onClose: () => void;
  /** At least one program has the playlist now. */
  onExported?: () => void;
  playlistName: string;
  tracks: readonly MatchedTrack[];
  /** The parts of an event. Each can become a crate or playlist of its own. */
  timelineSections?: readonly ExportTimelineSection[];
}

/** Exports the library's tracks of a playlist to the DJ programs and into playlist files. */
export function ExportPlaylistDialog({ open, ...playlist }: ExportPlaylistDialogProps) {
  // Mounting the inner component only while open gives each opening a fresh form and makes its
  // mount effect stand for one opening.
  return open ? <OpenDialog {...playlist} /> : null;
}

function OpenDialog(props: Omit<ExportPlaylistDialogProps, 'open'>) {
  const { onClose, onExported, playlistName, tracks, timelineSections } = props;
  const form = useExportForm(playlistName, tracks, timelineSections);
  const { view, progress, results, error, start, hideProgress } = useExport(onExported);
  const { selectedTargets } = useExportPreferencesStore();
  useEffect(() => analytics.logExportDialogOpened(), []);
  const close = () => {
    analytics.logExportDialogCancelled();
    onClose();
  };

  // While the export runs, onClose is undefined, so Escape and a click on the backdrop do nothing.
  // The progress view's own button calls hideProgress instead.
  return (
    <Dialog open onClose={view === 'progress' ? undefined : close} maxWidth="sm" fullWidth>
      {view === 'form' && (
        <ExportForm form={form} error={error} onCancel={close} onExport={() => void start(form.toPlaylist())} />
      )}
      {view === 'progress' && (
        <ExportProgressView
          targets={selectedTargets}
          progress={progress}
          playlistName={form.exportName}
          onCancel={hideProgress}
        />
      )}
      {view === 'results' && <ExportResultsView results={results} onDone={close} />}
    </Dialog>
  );
}
