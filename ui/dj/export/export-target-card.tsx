/*
 * Draws one export target as a paper that is itself the label of its checkbox, so a click anywhere
 * on it toggles the choice. It keeps no state: the caller passes in the selection and the toggle.
 * Whether the program is installed and running decides how faded the card is, whether it can be
 * ticked, and which caption it gets.
 */
import Checkbox from '@mui/material/Checkbox';
import Paper from '@mui/material/Paper';
import Typography from '@mui/material/Typography';
import type { DjAppInfo } from '../../../common/dj';
import type { DjExportTarget } from '../../../common/dj-export';
import { useText } from '../../locales/use-text';
import { targetName } from './target-name';

interface ExportTargetCardProps {
  app: DjAppInfo & { slug: DjExportTarget };
  isSelected: boolean;
  onToggle: () => void;
}

/** A DJ program, or playlist files, to tick. */
export function ExportTargetCard({ app, isSelected, onToggle }: ExportTargetCardProps) {
  const { slug: target, installed, running } = app;
  const text = useText();
  const name = targetName(target, text);
  const isClosed = running || !installed;
  // One that was chosen earlier and is gone since can still be taken out.
  const isDisabled = isClosed && !isSelected;
  const state = stateOf(target, installed, running);
  return (
    <Paper
      variant="outlined"
      component="label"
      sx={{ display: 'flex', padding: 1, opacity: isClosed ? 0.6 : 1, cursor: isDisabled ? 'default' : 'pointer' }}
    >
      <Checkbox checked={isSelected} disabled={isDisabled} onChange={onToggle} sx={{ alignSelf: 'flex-start' }} />
      <div>
        <Typography>{name}</Typography>
        <Typography variant="body2" color="textSecondary">
          {text(`export.description.${target}`)}
        </Typography>
        <Typography variant="caption" sx={{ color: `${state.color}.dark` }}>
          {text(`export.state.${state.name}`)}
          {running && installed && ` · ${text('export.close-program', { name })}`}
        </Typography>
      </div>
    </Paper>
  );
}

/**
 * The order of the checks matters. Playlist files need no program, so their flags are not looked
 * at, and a program that is not installed is not called running even if isRunning is true. The
 * name becomes the end of a text key, and the color a palette name to which the caption adds
 * ".dark".
 */
function stateOf(target: DjExportTarget, isInstalled: boolean, isRunning: boolean) {
  if (target === 'm3u') return { name: 'always', color: 'success' } as const;
  if (!isInstalled) return { name: 'not-installed', color: 'error' } as const;
  return isRunning
    ? ({ name: 'running', color: 'warning' } as const)
    : ({ name: 'detected', color: 'success' } as const);
}
