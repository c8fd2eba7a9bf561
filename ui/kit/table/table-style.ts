import { type Palette, styled } from '@mui/material/styles';

export const HEADER_HEIGHT = 36;

/** Plain buttons and icons for what stands in every row. */
export const cellControls = (palette: Palette) => ({
  '@keyframes turn': { to: { rotate: '1turn' } },
  '@keyframes appear': { from: { opacity: 0 } },
  '& .cell-icon': { width: 20, height: 20, verticalAlign: 'middle', fill: 'currentColor' },
  '& .cell-warning': { color: palette.text.secondary },
  '& .cell-button': {
    display: 'inline-flex',
    padding: 4,
    border: 0,
    borderRadius: '50%',
    background: 'none',
    color: palette.text.secondary,
    font: 'inherit',
    verticalAlign: 'middle',
    cursor: 'pointer',
    '&:hover': { color: palette.text.primary, backgroundColor: palette.action.hover },
    '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: -2 },
    '&:disabled': { color: palette.text.disabled, background: 'none', cursor: 'default' },
    '&[data-active]': { color: palette.primary.main },
    // Turns only where something takes its time: most waits end before it appears.
    '&[aria-busy=true]::after': {
      content: '""',
      position: 'absolute',
      width: 20,
      height: 20,
      borderRadius: '50%',
      border: '2px solid transparent',
      borderTopColor: palette.primary.main,
      animation: 'turn 1s linear infinite, appear 0.3s 0.3s both',
    },
  },
});

/** A colour to lay over another one. */
const flat = (color: string) => `linear-gradient(${color}, ${color})`;

/**
 * The scroll box of a table. A row is a grid whose columns come from one variable, so that a new width restyles the rows
 * without drawing them again. The rows hang in a box without height that sticks to the top: whatever the speed of
 * scrolling, they never leave the window, they only wait for their next text.
 */
export const TableScroller = styled('div')(({ theme: { palette } }) => ({
  flex: '1 1 auto',
  minHeight: 0,
  overflow: 'auto',
  overflowAnchor: 'none',
  // Its columns never widen what it stands in.
  contain: 'inline-size',
  '--table-surface': palette.background.default,
  '.MuiPaper-root &': { '--table-surface': palette.background.paper },
  fontSize: '0.75rem',

  '& > table': { display: 'block', width: '100%', minWidth: 'var(--table-width)', outline: 'none' },
  '& tr': { display: 'grid' },
  '& th, & td': {
    padding: '0 8px',
    // Unlike `hidden`, it makes no scroll box of each cell, which costs more than the text in it.
    overflow: 'clip',
    whiteSpace: 'nowrap',
    textOverflow: 'ellipsis',
    textAlign: 'start',
    alignContent: 'center',
    '&[data-align=center]': { textAlign: 'center' },
    '&[data-align=end]': { textAlign: 'end' },
    '&:nth-child(1)': { paddingInlineStart: 14 },
    '&:nth-last-child(1)': { paddingInlineEnd: 16 },
  },

  '& > table > thead': { display: 'block', position: 'sticky', top: 0, zIndex: 1 },
  '& > table > thead > tr': {
    gridTemplateColumns: 'var(--table-columns)',
    gridTemplateRows: 'minmax(0, 1fr)',
    height: HEADER_HEIGHT,
    backgroundColor: palette.background.paper,
    borderTop: `1px solid ${palette.divider}`,
    borderBottom: `1px solid ${palette.divider}`,
  },
  '& [data-column]': {
    position: 'relative',
    display: 'flex',
    alignItems: 'center',
    fontWeight: 600,
    userSelect: 'none',
    '&[data-align=center]': { justifyContent: 'center' },
    '&[data-align=end]': { justifyContent: 'end' },
    '&[data-dragged]': { opacity: 0.8, zIndex: 1, backgroundColor: palette.background.paper },
    '& svg': { width: 14, height: 14, flex: 'none' },
    '& button': {
      padding: 0,
      border: 0,
      background: 'none',
      font: 'inherit',
      color: 'inherit',
      '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: -2, borderRadius: 4 },
    },
  },
  '& .label': {
    minWidth: 0,
    display: 'flex',
    alignItems: 'center',
    gap: 2,
    height: '100%',
    '& > span:not([class])': { overflow: 'hidden', textOverflow: 'ellipsis' },
  },
  // A click anywhere in the heading sorts.
  '& button.label': {
    flexGrow: 1,
    marginInline: -4,
    paddingInline: 4,
    justifyContent: 'inherit',
    cursor: 'pointer',
    '&:hover': { color: palette.primary.main },
  },
  '& .grip': {
    position: 'absolute',
    insetInlineEnd: 8,
    height: 20,
    display: 'flex',
    alignItems: 'center',
    cursor: 'grab',
    opacity: 0,
    backgroundColor: palette.background.paper,
    touchAction: 'none',
  },
  '& [data-column][data-align=end] .grip': { insetInline: '0 auto' },
  '& [data-column]:hover .grip': { opacity: 0.4 },
  '& [data-column] .grip:is(:hover, :focus-visible)': { opacity: 1 },
  '& .resizer': {
    position: 'absolute',
    insetInlineEnd: 0,
    width: 9,
    height: 20,
    cursor: 'col-resize',
    touchAction: 'none',
    '&::after': {
      content: '""',
      position: 'absolute',
      insetBlock: 0,
      insetInlineEnd: 0,
      width: 1,
      backgroundColor: palette.divider,
    },
    '&:hover::after': { width: 3 },
    '&:active::after': { width: 3, backgroundColor: palette.primary.main },
  },

  '& > table > tbody': { display: 'block', position: 'sticky', top: HEADER_HEIGHT, height: 0, willChange: 'transform' },
  '& > table > tbody > tr': {
    gridTemplateColumns: 'var(--table-row-columns)',
    gridTemplateRows: 'var(--table-row-height)',
    contain: 'layout style',
    boxShadow: `inset 0 -1px ${palette.divider}`,
    // A click with Shift would select the text of all rows in between.
    userSelect: 'none',
    '&:hover': { backgroundColor: palette.action.hover },
    '&[data-highlighted]': { backgroundColor: palette.action.selected },
  },
  // What can be done with a row stays in sight when the columns are wider than the window.
  '& tbody > tr > td[data-pinned=right]': {
    position: 'sticky',
    right: 0,
    backgroundColor: 'var(--table-surface)',
    // Leaves the lines between the rows free.
    marginBlock: 1,
  },
  '& [data-column][data-pinned=right]': { position: 'sticky', right: 0, backgroundColor: palette.background.paper },
  '& tbody > tr:hover > [data-pinned=right]': { backgroundImage: flat(palette.action.hover) },
  '& tbody > tr[data-highlighted] > [data-pinned=right]': { backgroundImage: flat(palette.action.selected) },
  '& .row-grip': {
    display: 'block',
    marginInline: -10,
    color: palette.text.secondary,
    cursor: 'grab',
    opacity: 0,
    touchAction: 'none',
  },
  '& tr:hover > td > .row-grip': { opacity: 1 },
  '& tr[data-drag=dragged] > td': { visibility: 'hidden' },
  '& tr[data-drag=above], & tr[data-drag=below]': { backgroundColor: palette.action.selected },
  '& tr[data-drag=above]': { boxShadow: `inset 0 2px ${palette.primary.dark}` },
  '& tr[data-drag=below]': { boxShadow: `inset 0 -2px ${palette.primary.dark}` },
  '& tbody > tr[data-drag] > [data-pinned=right]': { marginBlock: 2, backgroundImage: flat(palette.action.selected) },
  '&[data-copy]': {
    overflow: 'hidden',
    backgroundColor: palette.background.paper,
    opacity: 0.9,
    boxShadow: '0 4px 12px rgb(0 0 0 / 30%)',
    cursor: 'grabbing',
    '& > table > tbody': { position: 'static', height: 'auto' },
    '& .row-grip': { opacity: 1, cursor: 'grabbing' },
  },
  // What an empty table says stays in view however far it is scrolled.
  '& > p': { position: 'sticky', left: 0, margin: '48px 0', textAlign: 'center', color: palette.text.secondary },
  '& .dimmed': { color: palette.text.disabled },
  ...cellControls(palette),
  '&[data-clickable] > table > tbody > tr': { cursor: 'pointer' },
  '& > table:focus-visible tr[data-current]': { outline: `2px solid ${palette.primary.main}`, outlineOffset: -2 },
  // Pinned cells lie above the row and would cover its outline.
  '& > table:focus-visible tr[data-current] > [data-pinned=right]': {
    clipPath: 'inset(1px 0)',
    '&:last-child, &:has(+ .expansion-panel)': { clipPath: 'inset(1px 2px 1px 0)' },
  },
  '& td.expansion-panel': {
    gridColumn: '1 / -1',
    whiteSpace: 'normal',
    userSelect: 'text',
    cursor: 'auto',
    borderBottom: `2px solid ${palette.divider}`,
    // The colour of a row under the pointer is for its cells.
    backgroundColor: 'var(--table-surface)',
    // As wide as the window of the table, and in it, also where the columns are wider.
    '& > *': { position: 'sticky', insetInlineStart: 8, width: 'calc(var(--table-frame-width) - 16px)' },
  },
}));
