/*
 * Draws the marks of music services as inline SVG inside MUI's SvgIcon. Each component passes its
 * props on to SvgIcon, so callers size and style a mark like any other icon. Most marks carry
 * fixed colours of their own and ignore the text colour around them.
 */
import SvgIcon, { type SvgIconProps } from '@mui/material/SvgIcon';

export function SpotifyIcon(props: SvgIconProps) {
  return (
    <SvgIcon {...props}>
      <circle cx="12" cy="12" r="10" fill="#1db954" />
      <g fill="none" stroke="#000" strokeLinecap="round">
        <path d="M6.8 9.2c3.6-1 7.4-.6 10.6 1.2" strokeWidth="1.9" />
        <path d="M7.3 12.3c3-.8 6-.4 8.7 1.1" strokeWidth="1.6" />
        <path d="M7.8 15.2c2.4-.6 4.8-.3 6.9.9" strokeWidth="1.3" />
      </g>
    </SvgIcon>
  );
}

/**
 * The gradient is found by its id, which counts for the whole page, so no other gradient may use
 * the same one.
 */
export function AppleMusicIcon(props: SvgIconProps) {
  return (
    <SvgIcon {...props}>
      <defs>
        <linearGradient id="apple-music" x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor="#fb5c74" />
          <stop offset="1" stopColor="#fa233b" />
        </linearGradient>
      </defs>
      <rect x="2" y="2" width="20" height="20" rx="5" fill="url(#apple-music)" />
      <path d="M9.5 8 16 6.7v8" fill="none" stroke="#fff" strokeWidth="1.5" />
      <path d="M9.5 8v8.3" stroke="#fff" strokeWidth="1.5" />
      <ellipse cx="8" cy="16.5" rx="2" ry="1.6" fill="#fff" />
      <ellipse cx="14.5" cy="15" rx="2" ry="1.6" fill="#fff" />
    </SvgIcon>
  );
}

/**
 * With no fill of its own, this mark takes the colour SvgIcon inherits.
 */
export function TidalIcon(props: SvgIconProps) {
  return (
    <SvgIcon {...props}>
      <path d="m4.7 6.3 3.6 3.6-3.6 3.6-3.6-3.6zM12 6.3l3.6 3.6-3.6 3.6-3.6-3.6zM19.3 6.3l3.6 3.6-3.6 3.6-3.6-3.6zM12 13.6l3.6 3.6-3.6 3.6-3.6-3.6z" />
    </SvgIcon>
  );
}

/**
 * The bars span x 4 to 21 and y 4.5 to 19.5, so the tighter viewBox leaves only half a unit at the
 * sides. They form one path so that the gradient runs across all of them, not through each anew.
 */
export function BrivoraIcon(props: SvgIconProps) {
  return (
    <SvgIcon viewBox="3.5 3 18 18" {...props}>
      <defs>
        <linearGradient id="brivora" x1="0" y1="0" x2="1" y2="0">
          <stop offset="0" stopColor="#22d3ee" />
          <stop offset="0.5" stopColor="#8b5cf6" />
          <stop offset="1" stopColor="#d946ef" />
        </linearGradient>
      </defs>
      <path
        d="M4 10a1.5 1.5 0 0 1 3 0v4a1.5 1.5 0 0 1-3 0zM8.7 6a1.5 1.5 0 0 1 3 0v12a1.5 1.5 0 0 1-3 0zM13.3 8.5a1.5 1.5 0 0 1 3 0v7a1.5 1.5 0 0 1-3 0zM18 10.5a1.5 1.5 0 0 1 3 0v3a1.5 1.5 0 0 1-3 0z"
        fill="url(#brivora)"
      />
    </SvgIcon>
  );
}
