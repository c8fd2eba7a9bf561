/*
 * Holds the styles of cue points and loops in one object, which the overlay applies to its
 * container; the markers only carry class names. The container lets pointer events through to the
 * waveform, and just the cue, the band and the handle take them back.
 */
import type { SystemStyleObject, Theme } from '@mui/system';

/**
 * Also sets the negative left margin: 12 wide gives -6px, so a cue moved to x has its middle there
 * and its line at 50% meets the moment exactly.
 */
export const CUE_WIDTH_PX = 12;

/**
 * An active loop differs only in three custom properties, which the band and the badge read, so
 * both change together. The cue parts read --marker-color and --label-color, which are not set
 * here and must come from the cue's element or one above it. The handles turn touchAction off, or
 * a touch drag would be taken over by the browser for scrolling.
 */
export const markerStyle: SystemStyleObject<Theme> = {
  position: 'absolute',
  inset: 0,
  pointerEvents: 'none',
  '& button': { padding: 0, border: 'none', background: 'none', font: 'inherit', cursor: 'pointer' },

  // Hidden until they are placed, so that none flashes at the left edge.
  '& .cue, & .loop': { position: 'absolute', top: 0, left: 0, height: '100%', visibility: 'hidden' },
  '& .cue': {
    width: CUE_WIDTH_PX,
    marginLeft: `-${CUE_WIDTH_PX / 2}px`,
    pointerEvents: 'auto',
    outline: 'none',
    '&:hover .line': { width: 4, marginLeft: '-2px', boxShadow: '0 0 0 1px #fff' },
    '&:focus-visible .flag': { outline: '2px solid #fff' },
  },
  '& .cue .line': {
    position: 'absolute',
    insetBlock: 0,
    left: '50%',
    width: 2,
    marginLeft: '-1px',
    opacity: 0.9,
    backgroundColor: 'var(--marker-color)',
    transition: 'width 0.1s, margin 0.1s',
  },
  '& .cue .flag': {
    position: 'absolute',
    top: 0,
    left: 0,
    width: CUE_WIDTH_PX,
    height: 17,
    clipPath: 'polygon(0 0, 100% 0, 100% 70%, 50% 100%, 0 70%)',
    backgroundColor: 'var(--marker-color)',
    color: 'var(--label-color)',
    fontSize: 9,
    fontWeight: 700,
    lineHeight: '12px',
    textAlign: 'center',
  },
  '& .cue .ring': {
    position: 'absolute',
    top: -5,
    left: -7,
    width: 26,
    height: 26,
    border: '2px solid var(--marker-color)',
    borderRadius: '50%',
    opacity: 0,
  },

  '& .loop': { '--loop-color': '67, 120, 184', '--band-opacity': 0.35, '--badge-opacity': 0.7 },
  '& .loop[data-active]': { '--loop-color': '67, 184, 120', '--band-opacity': 0.5, '--badge-opacity': 0.95 },
  '& .loop .band': {
    position: 'absolute',
    inset: 0,
    width: '100%',
    backgroundColor: 'rgba(var(--loop-color), var(--band-opacity))',
    pointerEvents: 'auto',
    '&:focus-visible': { outline: '2px solid #fff', outlineOffset: -2 },
  },
  '& .loop .badge': {
    position: 'absolute',
    // Under the numbers of bars and cue points, where loops often begin.
    top: 18,
    left: 0,
    padding: '0 3px',
    borderRadius: '2px',
    backgroundColor: 'rgba(var(--loop-color), var(--badge-opacity))',
    color: '#fff',
    fontSize: 9,
    lineHeight: '13px',
    whiteSpace: 'nowrap',
  },
  '& .loop .handle': {
    position: 'absolute',
    insetBlock: 0,
    width: 8,
    margin: 0,
    border: 0,
    cursor: 'ew-resize',
    pointerEvents: 'auto',
    touchAction: 'none',
  },
};
