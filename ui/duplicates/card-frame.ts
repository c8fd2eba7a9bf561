import Paper from '@mui/material/Paper';
import { alpha, styled } from '@mui/material/styles';
import { cellControls } from '../kit/table/table-style';

/** All that stands in a card for each file is made of plain elements: cards appear while the user scrolls. */
export const CardFrame = styled(Paper)(({ theme: { palette } }) => ({
  overflow: 'hidden',
  transition: 'opacity 0.2s, transform 0.2s, filter 0.2s',
  '&[inert]': { opacity: 0, transform: 'translateX(-100px)', filter: 'blur(2px)' },
  ...cellControls(palette),

  '& header, & .names, & .facts': { display: 'flex', alignItems: 'center' },
  '& header': { gap: 8, padding: '8px 16px', borderBottom: `1px solid ${palette.divider}` },
  // In line with the buttons of the files.
  '& header > button': { marginInlineEnd: -7 },
  '& h2, & .names > .song': {
    flex: '1 1 0',
    margin: 0,
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
    fontSize: '0.875rem',
  },
  '& section': { padding: '8px 16px' },
  '& section:hover': { backgroundColor: palette.action.hover },
  '& section[data-tint=stays]': { backgroundColor: alpha(palette.success.main, 0.19) },
  '& section[data-tint=goes]': { backgroundColor: alpha(palette.error.main, 0.19) },
  '& .names': { gap: 4, marginInline: -6 },
  // As wide as the button that stands there for other files.
  '& .names > .cell-warning': { paddingInline: 4 },
  '& .facts': { flexWrap: 'wrap', gap: 4, marginBlock: 4 },
  '& .fact': {
    display: 'inline-flex',
    alignItems: 'center',
    gap: 4,
    height: 24,
    padding: '0 7px',
    border: `1px solid ${alpha(palette.text.primary, 0.25)}`,
    borderRadius: 4,
    fontSize: '0.8125rem',
    '& svg': { fontSize: '1.125rem' },
  },
  '& .fact[data-match]': { border: 0 },
  '& .fact[data-match=high]': { color: palette.success.dark, backgroundColor: palette.success.lighter },
  '& .fact[data-match=medium]': { color: palette.warning.dark, backgroundColor: palette.warning.lighter },
  '& .count': { border: 0, backgroundColor: palette.action.selected },
  '& .path, & .position': { color: palette.text.secondary },
  '& .path': { margin: 0, fontSize: '0.75rem', wordBreak: 'break-all' },
})) as typeof Paper;
