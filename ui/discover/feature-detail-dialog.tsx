/*
 * Shows one catalogue entry as a dialog, with its headline, its points and a button that navigates
 * to its route. The parent owns both the entry and the open flag, and closing is only a request to
 * it through onClose. The view is logged when the dialog opens, and the click on the button before
 * it leaves.
 */
import ArrowForwardRounded from '@mui/icons-material/ArrowForwardRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import IconButton from '@mui/material/IconButton';
import List from '@mui/material/List';
import ListItem from '@mui/material/ListItem';
import ListItemIcon from '@mui/material/ListItemIcon';
import ListItemText from '@mui/material/ListItemText';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import type { FeatureCatalogEntry } from './feature-catalog';
import { FeatureIcon } from './feature-icon';

/**
 * For tools without a gradient of their own, such as my-music. The title and the icons on it are
 * white, so it has to stay dark.
 */
const BLUE_TO_VIOLET = 'linear-gradient(135deg, #1d4e89, #5b3f8c)';

interface FeatureDetailDialogProps {
  /** Stays while the dialog closes. */
  feature: FeatureCatalogEntry | undefined;
  open: boolean;
  onClose: () => void;
}

/** Explains a tool, and leads to it. */
export function FeatureDetailDialog({ feature, open, onClose }: FeatureDetailDialogProps) {
  const text = useText();
  const navigate = useNavigate();
  // Read with optional chaining before the early return, because the effect needs it even while no
  // tool was chosen: hooks have to run in the same order on every render.
  const id = feature?.id;
  useEffect(() => {
    // Runs when the dialog opens or its tool changes. Opening the same tool again is logged again,
    // since open was false in between, while closing logs nothing.
    if (open && id) analytics.logFeatureDetailView(id);
  }, [open, id]);
  // No tool was clicked yet. After the first one the dialog stays mounted with open set to false,
  // which lets it play its closing transition.
  if (!feature) return null;

  const { route, slide } = feature;
  const title = text(feature.title);
  const openFeature = () => {
    analytics.logFeatureDetailCtaClick(feature.id, route);
    onClose();
    void navigate(route);
  };
  // The points are one text with a line break between them, and each line is also the key of its
  // list item, so a text must not hold the same line twice. The chip goes by isNew alone, so it
  // still stands here after the tile has lost its own.
  return (
    <Dialog open={open} onClose={onClose} maxWidth="sm" fullWidth>
      <DialogTitle
        sx={{
          display: 'flex',
          alignItems: 'center',
          gap: 1.5,
          paddingBlock: 3,
          paddingInlineEnd: 8,
          background: feature.gradient ?? BLUE_TO_VIOLET,
          color: '#fff',
        }}
      >
        <FeatureIcon icon={feature.icon} sx={{ fontSize: 36, color: '#fff' }} />
        {title}
        {feature.isNew && <Chip size="small" color="success" label={text('discover.new')} />}
      </DialogTitle>
      <IconButton
        aria-label={text('close')}
        onClick={onClose}
        sx={{ position: 'absolute', top: 12, insetInlineEnd: 12, color: '#fff' }}
      >
        <CloseRounded />
      </IconButton>
      <DialogContent>
        <Typography variant="h4" component="p" sx={{ marginTop: 2.5 }}>
          {text(slide.headline)}
        </Typography>
        <List dense>
          {text(slide.bullets)
            .split('\n')
            .map((point) => (
              <ListItem key={point} disableGutters>
                <ListItemIcon sx={{ minWidth: 32 }}>
                  <CheckRounded fontSize="small" color="success" />
                </ListItemIcon>
                <ListItemText primary={point} />
              </ListItem>
            ))}
        </List>
      </DialogContent>
      <DialogActions>
        <Button size="small" color="secondary" onClick={onClose}>
          {text('discover.later')}
        </Button>
        <Button size="small" variant="contained" endIcon={<ArrowForwardRounded />} onClick={openFeature}>
          {slide.ctaLabel ? text(slide.ctaLabel) : text('discover.open', { title })}
        </Button>
      </DialogActions>
    </Dialog>
  );
}
