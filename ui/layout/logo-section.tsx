/*
 * Draws the logo at the head of the sidebar in two forms. Open, it is 40 pixels wide, starts at
 * the left and has the name beside it; closed, it is 30 pixels wide, centred and without padding.
 * Both forms keep at least HEADER_HEIGHT.
 */
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import logoUrl from '../../assets/icons/harbenlow.svg';
import { HEADER_HEIGHT } from '../config/layout-sizes';

export function LogoSection({ open }: { open: boolean }) {
  return (
    <Box
      sx={{
        display: 'flex',
        alignItems: 'center',
        justifyContent: open ? 'flex-start' : 'center',
        gap: 1,
        flexShrink: 0,
        minHeight: HEADER_HEIGHT,
        paddingBlock: open ? 1 : 0,
        paddingInline: open ? 3 : 0,
        color: '#fff',
        backgroundColor: 'grey.A700',
      }}
    >
      <img src={logoUrl} alt="harbenlow" width={open ? 40 : 30} />
      {open && (
        <Typography component="span" sx={{ fontSize: '1.5rem', fontWeight: 500, textTransform: 'uppercase' }}>
          Harbenlow
        </Typography>
      )}
    </Box>
  );
}
