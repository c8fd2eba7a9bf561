/*
 * Lays the catalogue out as one section per category and shows a dialog for the tool whose tile is
 * clicked. What counts as unseen comes from useDiscoverSeen, so a click on a new tool takes the
 * mark off its tile and lowers the count in the heading at once. The page view is logged, and the
 * version marked as seen, when the page mounts.
 */
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { PageHeader } from '../kit/page/page-header';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { DISCOVER_VERSION, isDiscoverSeen, useDiscoverSeen } from './discover-seen';
import { type DiscoverGroup, FEATURE_CATALOG, type FeatureCatalogEntry } from './feature-catalog';
import { FeatureDetailDialog } from './feature-detail-dialog';
import { FeatureTile } from './feature-tile';

const DISCOVER_CATEGORIES: { id: DiscoverGroup; heading: MessageKey }[] = [
  { id: 'discover', heading: 'discover.group.discover' },
  { id: 'assistants', heading: 'discover.group.assistants' },
  { id: 'library', heading: 'discover.group.library' },
  { id: 'cleanup', heading: 'discover.group.cleanup' },
  { id: 'playlists', heading: 'discover.group.playlists' },
  { id: 'support', heading: 'discover.group.support' },
];

/** Every tool of the application, and what it is for. */
export default function DiscoverPage() {
  const text = useText();
  const { unseenFeatures, markDiscoverSeen, markFeatureSeen } = useDiscoverSeen();
  // Kept apart from isOpen, so that closing leaves the tool in place and the dialog still has its
  // texts while it fades out.
  const [opened, setOpened] = useState<FeatureCatalogEntry>();
  const [isOpen, setOpen] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once a visit.
  useEffect(() => {
    // Has to come before markDiscoverSeen, which stores the current version: the other way round,
    // isDiscoverSeen would already find it and a first visit would be logged as 'sidebar'.
    analytics.logDiscoverPageView(DISCOVER_VERSION, isDiscoverSeen() ? 'sidebar' : 'first-load');
    markDiscoverSeen();
  }, []);

  const open = (feature: FeatureCatalogEntry) => {
    analytics.logFeatureTileClick(feature.id, feature.isNew ?? false);
    setOpened(feature);
    setOpen(true);
    // Ids of other tools would be of no use in the storage, as unseenFeatures is drawn from the
    // new ones alone.
    if (feature.isNew) markFeatureSeen(feature.id);
  };
  return (
    <>
      <PageHeader description={text('discover.description')} />
      {DISCOVER_CATEGORIES.map(({ id, heading }) => {
        const features = FEATURE_CATALOG.filter(({ category }) => category === id);
        // Goes by the unseen ids, not by isNew, so the chip disappears once the last new tool of
        // the group was opened. With dj-pools as the only new tool, 'discover' counts 1 until then
        // and the other groups 0.
        const newCount = features.filter((feature) => unseenFeatures.includes(feature.id)).length;
        return (
          <Box key={id} component="section" aria-labelledby={`group-${id}`} sx={{ marginBottom: 4 }}>
            <Typography
              id={`group-${id}`}
              variant="h4"
              component="h2"
              sx={{ display: 'flex', alignItems: 'center', gap: 1, marginBottom: 1.5 }}
            >
              {text(heading)}
              {newCount > 0 && (
                <Chip size="small" color="success" label={text('discover.new-count', { count: newCount })} />
              )}
            </Typography>
            <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(12, 1fr)', gap: 2 }}>
              {features.map((feature) => (
                <FeatureTile
                  key={feature.id}
                  feature={feature}
                  isUnseen={unseenFeatures.includes(feature.id)}
                  onClick={() => open(feature)}
                />
              ))}
            </Box>
          </Box>
        );
      })}
      <FeatureDetailDialog feature={opened} open={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}
