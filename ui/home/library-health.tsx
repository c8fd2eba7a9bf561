/*
 * Shows the size and the gaps of the library as a section of figure cards. `LibraryHealth` waits
 * for the health query, and then `Figures` adds what comes from the other queries, the duplicate
 * scan and the store of tag suggestions. So a figure whose own query is back still waits for
 * health, while a slower one fills in later. Cards with an address also log the click.
 */
import AlbumOutlined from '@mui/icons-material/AlbumOutlined';
import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import FingerprintRounded from '@mui/icons-material/FingerprintRounded';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import GraphicEqRounded from '@mui/icons-material/GraphicEqRounded';
import MusicOffRounded from '@mui/icons-material/MusicOffRounded';
import SdStorageOutlined from '@mui/icons-material/SdStorageOutlined';
import SellOutlined from '@mui/icons-material/SellOutlined';
import SpeedRounded from '@mui/icons-material/SpeedRounded';
import CircularProgress from '@mui/material/CircularProgress';
import type { LibraryHealthMetrics } from '../../common/home';
import { Answer } from '../kit/answers/answer';
import { formatStorage } from '../kit/values/format-track';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { useMetadataSuggestionsStore } from '../tag-suggestions/suggestions-store';
import { DashboardSection } from './dashboard-section';
import { DashboardStatCard } from './dashboard-stat-card';
import type { DashboardQueries } from './use-dashboard-analytics';
import { useIsScanningDuplicates } from './use-is-scanning-duplicates';

const MY_MUSIC = '/music/my-music';

/** How big the library is, and what its tracks lack. Most figures lead to the tracks that they count. */
export function LibraryHealth({ queries }: { queries: DashboardQueries }) {
  // A height of 0 keeps no room while waiting: the section appears as a whole once health is
  // there.
  return (
    <Answer query={queries.libraryHealth} placeholder={0}>
      {(health) => <Figures queries={queries} health={health} />}
    </Answer>
  );
}

function Figures({ queries, health }: { queries: DashboardQueries; health: LibraryHealthMetrics }) {
  const text = useText();
  const isScanning = useIsScanningDuplicates();
  // The two counts fall back to 0, but coverage does not, since its absence is what hides the
  // fingerprint card. A coverage of 0 still shows it.
  const { fingerprintCoverage, fingerprintedTracks: fingerprinted = 0, fingerprintFailed: failed = 0 } = health;
  // `name` serves as React key, as the end of the text key and as the name in analytics, so a new
  // one needs a `dashboard.` text, and renaming one changes what is logged. `as const` keeps the
  // names literal types. For missing keys, `??` lets a count of 0 through; a dash stands for
  // failure and the loading text for waiting, and a count already fetched wins over a later error.
  const figures = [
    { name: 'total_tracks', Icon: AlbumOutlined, value: queries.totalTracks.data, address: MY_MUSIC },
    {
      name: 'duplicates',
      Icon: ContentCopyRounded,
      value: isScanning ? <CircularProgress size={20} /> : queries.duplicates.data,
      address: '/music/duplicates',
    },
    {
      name: 'missing_keys',
      Icon: MusicOffRounded,
      value: queries.missingKeys.data?.missing ?? (queries.missingKeys.error ? '—' : text('dashboard.loading')),
      address: `${MY_MUSIC}?filter=missingKeys`,
    },
    { name: 'missing_bpm', Icon: SpeedRounded, value: health.missingBpm, address: `${MY_MUSIC}?filter=missingBpm` },
    {
      name: 'missing_genre',
      Icon: SellOutlined,
      value: health.missingGenre,
      address: `${MY_MUSIC}?filter=missingGenre`,
    },
    {
      name: 'low_quality',
      Icon: GraphicEqRounded,
      value: health.lowQualityFiles,
      address: `${MY_MUSIC}?filter=lowQuality`,
    },
    { name: 'missing_cues', Icon: FlagOutlined, value: health.missingCues, address: `${MY_MUSIC}?filter=missingCues` },
  ] as const;

  return (
    <DashboardSection title={text('dashboard.health')} columns={5} minWidth={170}>
      {figures.map(({ name, ...figure }) => (
        <DashboardStatCard
          key={name}
          title={text(`dashboard.${name}`)}
          {...figure}
          onClick={() => analytics.logDashboardMetricClick(name)}
        />
      ))}
      <DashboardStatCard
        title={text('dashboard.storage')}
        Icon={SdStorageOutlined}
        value={formatStorage(health.totalStorageBytes, text)}
      />
      {fingerprintCoverage !== undefined && (
        <DashboardStatCard
          title={text('dashboard.fingerprints')}
          Icon={FingerprintRounded}
          value={text('dashboard.fingerprints.coverage', { coverage: fingerprintCoverage })}
          caption={text(failed > 0 ? 'dashboard.fingerprints.failed' : 'dashboard.fingerprints.count', {
            fingerprinted,
            failed,
          })}
        />
      )}
      <TrackSuggestionsCard />
    </DashboardSection>
  );
}

function TrackSuggestionsCard() {
  const text = useText();
  const count = useMetadataSuggestionsStore(({ suggestions }) => suggestions.size);
  // With nothing to suggest the card is left out, not shown as 0, and null takes up no cell in the
  // grid.
  if (count === 0) return null;
  return (
    <DashboardStatCard
      title={text('dashboard.suggestions')}
      Icon={AutoAwesomeOutlined}
      value={count}
      caption={text('dashboard.suggestions.found')}
      address={`${MY_MUSIC}?filter=suggestions`}
      onClick={() => analytics.logDashboardMetricClick('track_suggestions')}
    />
  );
}
