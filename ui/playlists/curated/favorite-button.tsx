/*
 * Draws a heart that is filled for a favourite and an outline otherwise, with a tooltip and a
 * spoken name that tell what a click would do. It keeps no state: the caller passes `isFavorite`
 * and handles the click.
 */
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import FavoriteRounded from '@mui/icons-material/FavoriteRounded';
import IconButton, { type IconButtonProps } from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { useText } from '../../locales/use-text';

interface FavoriteButtonProps extends IconButtonProps {
  title: string;
  isFavorite: boolean;
}

/**
 * The remaining props come after `aria-label`, so one passed by the caller replaces it.
 */
export function FavoriteButton({ title, isFavorite, ...button }: FavoriteButtonProps) {
  const text = useText();
  return (
    <Tooltip title={text(isFavorite ? 'curated.unfavorite' : 'curated.favorite')}>
      <IconButton
        aria-label={text(isFavorite ? 'curated.unfavorite.name' : 'curated.favorite.name', { title })}
        {...button}
      >
        {isFavorite ? (
          <FavoriteRounded fontSize="inherit" color="error" />
        ) : (
          <FavoriteBorderRounded fontSize="inherit" />
        )}
      </IconButton>
    </Tooltip>
  );
}
