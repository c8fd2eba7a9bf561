/*
 * Draws cards that behave as a radio group. The caller owns the chosen mode and passes it in, and
 * a click on a card hands that card's mode to onChoose. The aria-checked attribute carries the
 * choice to screen readers and to the styles alike, so no other prop marks the chosen card.
 */
import ButtonBase from '@mui/material/ButtonBase';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

interface ModeCard<Mode> {
  /**
   * Also the React key of the card, so no two cards may share a mode.
   */
  mode: Mode;
  icon?: ReactNode;
  label: string;
  description: string;
  children?: ReactNode;
}

interface ModeCardsProps<Mode> {
  /** Names the choice for screen readers. */
  label: string;
  cards: ModeCard<Mode>[];
  chosen: Mode;
  /**
   * Called for a click on the card that is already chosen, too.
   */
  onChoose: (mode: Mode) => void;
}

/** A choice of one way to work, each explained on a card. */
export function ModeCards<Mode extends string>({ label, cards, chosen, onChoose }: ModeCardsProps<Mode>) {
  return (
    <Stack role="radiogroup" aria-label={label} direction={{ xs: 'column', sm: 'row' }} spacing={1.5}>
      {cards.map((card) => (
        <Card key={card.mode} role="radio" aria-checked={card.mode === chosen} onClick={() => onChoose(card.mode)}>
          <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
            {card.icon}
            <Typography variant="subtitle1" component="span">
              {card.label}
            </Typography>
          </Stack>
          <Typography variant="body2" component="span" sx={{ color: 'text.secondary' }}>
            {card.description}
          </Typography>
          {card.children}
        </Card>
      ))}
    </Stack>
  );
}

/**
 * A basis of 0 shares out the row regardless of how long the texts are. The rule for the checked
 * card weighs as much as the one for hovering and has to stay after it, or the chosen card would
 * lose its border colour under the pointer.
 */
const Card = styled(ButtonBase)(({ theme: { palette } }) => ({
  flex: '1 1 0',
  flexDirection: 'column',
  alignItems: 'flex-start',
  justifyContent: 'flex-start',
  gap: 4,
  padding: 12,
  textAlign: 'start',
  border: `1px solid ${palette.grey[palette.mode === 'dark' ? 200 : 300]}`,
  borderRadius: 4,
  '&:hover': { borderColor: palette.primary.light },
  '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: 2 },
  '&[aria-checked=true]': { borderColor: palette.primary.main, backgroundColor: palette.primary.lighter },
}));
