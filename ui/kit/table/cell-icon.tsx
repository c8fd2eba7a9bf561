const ICONS = {
  play: 'M8 5.6v12.8c0 .8.9 1.3 1.5.8l9.8-6.4c.6-.4.6-1.2 0-1.6L9.5 4.8c-.6-.5-1.5 0-1.5.8',
  pause: 'M7 5h3.5v14H7zM13.5 5H17v14h-3.5z',
  missing:
    'M14 2H6a2 2 0 0 0-2 2v16c0 1.1.9 2 2 2h12a2 2 0 0 0 2-2V8zm1.8 14.4-1.4 1.4L12 15.4l-2.4 2.4-1.4-1.4 2.4-2.4-2.4-2.4 1.4-1.4 2.4 2.4 2.4-2.4 1.4 1.4-2.4 2.4z',
  warning: 'M1 21h22L12 2zm12-3h-2v-2h2zm0-4h-2v-4h2z',
};

/** An icon that costs a cell next to nothing. */
export function CellIcon({ name }: { name: keyof typeof ICONS }) {
  return (
    <svg className="cell-icon" viewBox="0 0 24 24" aria-hidden="true">
      <path d={ICONS[name]} />
    </svg>
  );
}
