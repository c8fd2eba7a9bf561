/*
 * Builds one style for the whole rail from the theme. It is set on the outer stack and reaches the
 * parts by class name, so a name has to change here and in the components together; a mismatch
 * gives no error, just a part without its style. The general button rule is the base, and the
 * class rules outweigh it for chips, edit buttons and the pending manual button. Marker colours do
 * not come from the theme: each filled slot sets --marker-color inline, and the chip's border,
 * tint and digit field read it.
 */
import type { SystemStyleObject, Theme } from '@mui/system';
import { LOOP_ACTIVE_COLOR } from '../markers/marker-colors';
import { CUE_BANK_SIZE } from '../markers/use-dj-cue-points';

/**
 * Both the height and the least width of a plain button, so one with a single character is as wide
 * as it is high. The edit button undoes both to lie over the right end of its chip. It is hidden
 * by opacity alone, so the Tab key still reaches it, and focus makes it visible. Each cue slot is
 * a size container: up to 130px wide it drops the time if a name follows, and up to 100px it drops
 * the dash of a nameless cue, so that the time keeps the room.
 */
const ROW_HEIGHT_PX = 26;

/** The rail is drawn anew with each change of a marker, so its many small buttons are plain ones with one style. */
export const railStyle = ({ palette }: Theme): SystemStyleObject<Theme> => ({
  paddingBottom: 1,
  fontVariantNumeric: 'tabular-nums',
  '& button': {
    height: ROW_HEIGHT_PX,
    minWidth: ROW_HEIGHT_PX,
    padding: '0 6px',
    border: `1px solid ${palette.mode === 'dark' ? palette.grey[200] : palette.grey[300]}`,
    borderRadius: '4px',
    background: 'none',
    color: palette.text.primary,
    font: 'inherit',
    fontSize: '0.75rem',
    whiteSpace: 'nowrap',
    cursor: 'pointer',
    '&:hover': { backgroundColor: palette.action.hover },
    '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: 1 },
    '&:disabled': { color: palette.text.disabled, cursor: 'default', backgroundColor: 'transparent' },
    '&[aria-pressed=true]': { borderColor: palette.primary.main, color: palette.primary.main, fontWeight: 600 },
  },
  '& .banks, & .quick-loops': { display: 'flex', gap: '3px', flexShrink: 0 },
  '& .heading': {
    fontSize: '0.6875rem',
    fontWeight: 600,
    letterSpacing: '0.05em',
    textTransform: 'uppercase',
    color: palette.text.secondary,
  },

  '& .cues': {
    flexGrow: 1,
    display: 'grid',
    gridTemplateColumns: `repeat(${CUE_BANK_SIZE}, minmax(0, 1fr))`,
    gap: '6px',
    '& .slot': { containerType: 'inline-size' },
    // In a narrow window a name says more than a time.
    '@container (max-width: 130px)': { '& .time:has(+ .name)': { display: 'none' } },
    '@container (max-width: 100px)': { '& .time + :not(.name)': { display: 'none' } },
  },
  '& .slot': { position: 'relative', minWidth: 0, flexShrink: 0 },
  '& .chip': {
    display: 'flex',
    alignItems: 'center',
    gap: '6px',
    width: '100%',
    padding: '0 6px 0 0',
    overflow: 'hidden',
    borderColor: 'var(--marker-color)',
    backgroundColor: 'color-mix(in srgb, var(--marker-color) 12%, transparent)',
    '&:hover': { backgroundColor: 'color-mix(in srgb, var(--marker-color) 28%, transparent)' },
  },
  '& .chip kbd': {
    display: 'grid',
    placeItems: 'center',
    alignSelf: 'stretch',
    flexShrink: 0,
    width: 18,
    font: 'inherit',
    fontWeight: 600,
    color: '#fff',
    backgroundColor: 'var(--marker-color)',
  },
  '& .chip .name': {
    // On the tint of its cue point, the secondary colour could not be read.
    color: `color-mix(in srgb, ${palette.text.primary} 70%, transparent)`,
    overflow: 'hidden',
    textOverflow: 'ellipsis',
  },
  '& .chip.empty': {
    borderStyle: 'dashed',
    borderColor: palette.mode === 'dark' ? palette.grey[200] : palette.grey[300],
    backgroundColor: 'transparent',
    '& kbd': { color: palette.text.secondary, backgroundColor: 'transparent' },
    '&:hover': { borderColor: palette.primary.main, backgroundColor: palette.action.hover },
  },
  '& .edit': {
    position: 'absolute',
    insetBlock: 1,
    right: 1,
    height: 'auto',
    minWidth: 22,
    padding: 0,
    display: 'grid',
    placeItems: 'center',
    border: 'none',
    backgroundColor: palette.background.paper,
    opacity: 0,
    '& svg': { fontSize: '0.875rem' },
    '&:focus-visible': { opacity: 1 },
  },
  '& .slot:hover .edit': { opacity: 1 },

  '& .manual.pending': { animation: 'loop-pending 1.1s infinite', borderColor: LOOP_ACTIVE_COLOR },
  '@keyframes loop-pending': {
    '0%': { boxShadow: `0 0 0 0 ${LOOP_ACTIVE_COLOR}` },
    '100%': { boxShadow: '0 0 0 6px transparent' },
  },
  '& .loops': {
    display: 'flex',
    flexGrow: 1,
    gap: '6px',
    minWidth: 0,
    overflowX: 'auto',
    scrollbarWidth: 'none',
  },
  '& .chip .dot': { width: 7, height: 7, flexShrink: 0, borderRadius: '50%', backgroundColor: palette.grey[400] },
  '& .chip .dot.lit': { backgroundColor: LOOP_ACTIVE_COLOR, boxShadow: `0 0 6px ${LOOP_ACTIVE_COLOR}` },
});
