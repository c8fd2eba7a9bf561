/*
 * Shows one titled figure as a card. The content is built once and then wrapped in one of two
 * ways: in a plain card, or in a card filled by a router link when there is an address. The text
 * comes out the same in both, so a change to it belongs in the shared content.
 */
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import type { SvgIconProps } from '@mui/material/SvgIcon';
import Typography from '@mui/material/Typography';
import type { ComponentType, ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Link } from 'react-router';
import { LIFTED_BY_POINTER } from '../kit/cards/lifted-by-pointer';
import { MainCard } from '../kit/cards/main-card';

interface DashboardStatCardProps {
  title: string;
  Icon?: ComponentType<SvgIconProps>;
  /** Numbers are written as the window's language writes them. */
  value: ReactNode;
  caption?: string;
  /** Where a click leads. */
  address?: string;
  onClick?: () => void;
}

/** One figure of the library. */
export function DashboardStatCard({ title, Icon, value, caption, address, onClick }: DashboardStatCardProps) {
  // Used for values of type number, so 0 is written as a figure too; text and elements, such as a
  // spinner, pass through as they are.
  const { formatNumber } = useIntl();
  const content = (
    <Box sx={{ width: '100%', height: '100%', padding: 2, textAlign: 'start' }}>
      <Typography variant="body2" sx={{ display: 'flex', alignItems: 'center', gap: 1, color: 'text.secondary' }}>
        {Icon && <Icon fontSize="small" />}
        {title}
      </Typography>
      <Typography variant="h3" component="p" sx={{ marginTop: 0.5 }}>
        {typeof value === 'number' ? formatNumber(value) : value}
      </Typography>
      {caption && (
        <Typography variant="caption" sx={{ color: 'text.secondary' }}>
          {caption}
        </Typography>
      )}
    </Box>
  );
  // Without an address `onClick` has no effect: it runs along with the link, not in its place.
  if (!address) return <MainCard content={false}>{content}</MainCard>;
  return (
    <MainCard content={false} sx={LIFTED_BY_POINTER}>
      <ButtonBase component={Link} to={address} onClick={onClick} sx={{ width: '100%', height: '100%' }}>
        {content}
      </ButtonBase>
    </MainCard>
  );
}
