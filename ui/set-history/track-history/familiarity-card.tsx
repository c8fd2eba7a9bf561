/*
 * Shows how well the DJ knows a track: a ring with the score out of 100, a chip with the tier, and
 * a bar for each share behind them. All the figures arrive worked out; the card only picks a
 * colour by the tier and turns the shares into percent.
 */
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { Familiarity } from '../../../common/played-tracks';
import { ShareBar } from '../../kit/cards/share-bar';
import { TitledCard } from '../../kit/cards/titled-card';
import { Ring } from '../../kit/charts/ring';
import { Percent } from '../../kit/values/percent';
import { useText } from '../../locales/use-text';

/**
 * Each tier is also the end of a message key, such as "familiarity.cold", so a new one needs a
 * message as well as a colour. The colours are names from the palette: the chip takes them as they
 * are, the ring with ".main" added.
 */
const TIER_COLORS = { cold: 'secondary', warming: 'info', familiar: 'success', hot: 'error' } as const;
/**
 * Names of fields in the familiarity and ends of message keys at once, in the order of the bars.
 * The fields hold fractions: 0.4 is passed on as 40.
 */
const SHARES = ['recencyWeighted', 'setBreadth', 'lifetimeCount'] as const;

export function FamiliarityCard({ familiarity }: { familiarity: Familiarity }) {
  const text = useText();
  const { score, tier } = familiarity;
  const color = TIER_COLORS[tier];
  return (
    <TitledCard title={text('familiarity')} help={text('familiarity.help')}>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 2, marginBottom: 2 }}>
        <Ring value={score} color={`${color}.main`} size={100}>
          <Typography variant="h3" component="p">
            {score}
          </Typography>
          <Typography variant="caption" sx={{ color: 'text.secondary' }}>
            / 100
          </Typography>
        </Ring>
        <Chip
          label={text(`familiarity.${tier}`)}
          color={color}
          sx={{ fontWeight: 'bold', textTransform: 'uppercase' }}
        />
      </Stack>
      <Stack sx={{ gap: 1.5 }}>
        {SHARES.map((share) => (
          <div key={share}>
            <Stack direction="row" sx={{ justifyContent: 'space-between' }}>
              <Typography variant="caption">{text(`familiarity.${share}`)}</Typography>
              <Typography variant="caption">
                <Percent value={familiarity[share] * 100} />
              </Typography>
            </Stack>
            <ShareBar value={familiarity[share] * 100} />
          </div>
        ))}
      </Stack>
    </TitledCard>
  );
}
