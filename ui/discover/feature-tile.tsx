/*
 * Draws one tool as a button that fills a cell of the Discover grid. The whole tile can be
 * clicked, and what follows is up to the parent. Two traits of the entry drive its look: flagship
 * the size, gradient the colours.
 */
import ArrowForwardRounded from '@mui/icons-material/ArrowForwardRounded';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Chip from '@mui/material/Chip';
import Typography from '@mui/material/Typography';
import { LIFTED_BY_POINTER } from '../kit/cards/lifted-by-pointer';
import { useText } from '../locales/use-text';
import type { FeatureCatalogEntry } from './feature-catalog';
import { FeatureIcon } from './feature-icon';

interface FeatureTileProps {
  feature: FeatureCatalogEntry;
  /** New, and not looked at yet. */
  isUnseen: boolean;
  onClick: () => void;
}

export function FeatureTile({ feature, isUnseen, onClick }: FeatureTileProps) {
  const text = useText();
  // The two do not depend on each other: ai-agent has a gradient at the usual size, dj-pools has
  // both, and my-music has neither.
  const { flagship = false, gradient } = feature;
  // A flagship spans all twelve columns on a small screen and six from md on. The others stand
  // one, two, three and then four in a row as the screen widens. With a gradient the border turns
  // transparent instead of going away, so it takes up the same pixel as on the other tiles. The
  // texts are spans because a button may not hold headings or paragraphs.
  return (
    <ButtonBase
      onClick={onClick}
      sx={{
        // The page has twelve columns.
        gridColumn: flagship
          ? { xs: 'span 12', md: 'span 6' }
          : { xs: 'span 12', sm: 'span 6', md: 'span 4', lg: 'span 3' },
        flexDirection: 'column',
        alignItems: 'start',
        justifyContent: 'start',
        gap: 1,
        padding: flagship ? 3 : 2,
        border: '1px solid',
        borderColor: gradient ? 'transparent' : 'divider',
        borderRadius: 1.5,
        background: gradient,
        backgroundColor: gradient ? undefined : 'background.paper',
        color: gradient ? '#fff' : 'text.primary',
        textAlign: 'start',
        ...LIFTED_BY_POINTER,
      }}
    >
      <Box
        component="span"
        sx={{
          display: 'grid',
          placeItems: 'center',
          width: flagship ? 56 : 40,
          height: flagship ? 56 : 40,
          borderRadius: 1.5,
          backgroundColor: gradient ? 'rgb(255 255 255 / 0.16)' : 'primary.lighter',
        }}
      >
        <FeatureIcon
          icon={feature.icon}
          sx={{ fontSize: flagship ? 32 : 24, color: gradient ? '#fff' : 'primary.main' }}
        />
      </Box>
      <Typography
        variant={flagship ? 'h3' : 'h5'}
        component="span"
        sx={{ display: 'flex', alignItems: 'center', gap: 1 }}
      >
        {text(feature.title)}
        {isUnseen && <Chip size="small" color="success" label={text('discover.new')} />}
      </Typography>
      <Typography component="span" sx={{ color: gradient ? 'rgb(255 255 255 / 0.85)' : 'text.secondary' }}>
        {text(feature.why)}
      </Typography>
      {flagship && (
        <Typography component="span" sx={{ display: 'flex', alignItems: 'center', gap: 0.5, fontWeight: 600 }}>
          {text('discover.see')}
          <ArrowForwardRounded fontSize="small" />
        </Typography>
      )}
    </ButtonBase>
  );
}
