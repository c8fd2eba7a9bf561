/**
 * Draws an icon as a bare svg, its shape looked up by name in a table of path data. The keys of
 * the table are the type of the name, so a new entry can be used at once. Paths have to fit the 24
 * by 24 viewBox.
 */
const ICONS = {
  play: 'M8 5.6v12.8c0 .8.9 1.3 1.5.8l9.8-6.4c.6-.4.6-1.2 0-1.6L9.5 4.8c-.6-.5-1.5 0-1.5.8',
  pause: 'M7 5h3.5v14H7zM13.5 5H17v14h-3.5z',
  stop: 'M6 6h12v12H6z',
  missing:
    'M14 2H6a2 2 0 0 0-2 2v16c0 1.1.9 2 2 2h12a2 2 0 0 0 2-2V8zm1.8 14.4-1.4 1.4L12 15.4l-2.4 2.4-1.4-1.4 2.4-2.4-2.4-2.4 1.4-1.4 2.4 2.4 2.4-2.4 1.4 1.4-2.4 2.4z',
  warning: 'M1 21h22L12 2zm12-3h-2v-2h2zm0-4h-2v-4h2z',
  check: 'M9 16.2 4.8 12l-1.4 1.4L9 19 21 7l-1.4-1.4z',
  search: 'M15.5 14h-.8l-.3-.3A6.5 6.5 0 1 0 13.7 14.4l.3.3v.8l5 5 1.5-1.5zm-6 0a4.5 4.5 0 1 1 0-9 4.5 4.5 0 0 1 0 9',
  close: 'M19 6.4 17.6 5 12 10.6 6.4 5 5 6.4 10.6 12 5 17.6 6.4 19 12 13.4 17.6 19 19 17.6 13.4 12z',
  more: 'M10 6 8.6 7.4 13.2 12l-4.6 4.6L10 18l6-6z',
  menu: 'M12 8a2 2 0 1 0 0-4 2 2 0 0 0 0 4m0 2a2 2 0 1 0 0 4 2 2 0 0 0 0-4m0 6a2 2 0 1 0 0 4 2 2 0 0 0 0-4',
  download: 'M19 9h-4V3H9v6H5l7 7zM5 18v2h14v-2z',
  grip: 'M9 4h2v2H9zm4 0h2v2h-2zM9 11h2v2H9zm4 0h2v2h-2zM9 18h2v2H9zm4 0h2v2h-2z',
};

/** An icon that costs a cell next to nothing. */
export function CellIcon({ name }: { name: keyof typeof ICONS }) {
  // Hidden from screen readers, so the control around it needs a name, as CellButton has.
  return (
    <svg className="cell-icon" viewBox="0 0 24 24" aria-hidden="true">
      <path d={ICONS[name]} />
    </svg>
  );
}
