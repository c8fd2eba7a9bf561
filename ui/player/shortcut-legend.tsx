import Box from '@mui/material/Box';
import { COMMAND_KEY } from '../kit/command-key';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { useMarkerFeedbackStore } from './markers/marker-feedback-store';

/** Key caps that stand for words are texts of their own. */
const KEYS: { cap: string; name?: MessageKey; caption: MessageKey }[] = [
  { cap: '1–8', caption: 'legend.cues' },
  { cap: 'hold', name: 'legend.hold', caption: 'legend.preview' },
  { cap: `${COMMAND_KEY}1–8`, caption: 'legend.move' },
  { cap: 'Space', name: 'legend.space', caption: 'legend.play' },
  { cap: '+ −', caption: 'legend.zoom' },
  { cap: 'Esc', caption: 'legend.cancel' },
];

/** Covers the player as long as it is asked for. */
export function ShortcutLegend() {
  const text = useText();
  const isOpen = useMarkerFeedbackStore(({ legendOpen }) => legendOpen);
  if (!isOpen) return null;
  return (
    <Box
      sx={{
        position: 'absolute',
        inset: 0,
        zIndex: 2,
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        alignContent: 'center',
        justifyContent: 'center',
        gap: '12px 24px',
        backgroundColor: 'rgba(0, 0, 0, 0.82)',
        color: '#fff',
        // The button that opened it has to hear that it was let go.
        pointerEvents: 'none',
        '& kbd': {
          marginRight: '8px',
          padding: '3px 8px',
          border: '1px solid rgba(255, 255, 255, 0.4)',
          borderRadius: '4px',
          font: 'inherit',
          fontWeight: 600,
        },
      }}
    >
      {KEYS.map(({ cap, name, caption }) => (
        <span key={cap}>
          <kbd>{name ? text(name) : cap}</kbd>
          {text(caption)}
        </span>
      ))}
    </Box>
  );
}
