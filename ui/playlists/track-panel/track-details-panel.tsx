/*
 * Draws up to three sections about a song side by side: audio features, metadata and the services
 * that offer it. The panel first works out which of them have content, and shows one message if
 * none has. Section and Line supply the shared layout and translate the titles and labels, so
 * callers pass message keys, not finished text. Numbers go through one check before they are
 * rounded or formatted.
 */
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { pitchClassToCamelot } from '../../../common/camelot';
import { ListMessage } from '../../kit/answers/list-message';
import { isWebAddress, openExternalUrl } from '../../kit/open-external-url';
import { CamelotKeyBadge } from '../../kit/values/camelot-key-badge';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import type { AudioFeatures, TrackSource } from '../cloud-records';
import type { UniversalPlaylistTrack } from '../playlist';
import { findSource } from '../sources';

/** What the playlist's source knows of a song. */
export function TrackDetailsPanel({ track }: { track: UniversalPlaylistTrack }) {
  const text = useText();
  const { audioFeatures = {}, sources = [], genres = [], releaseYear } = track;
  // A feature of 0 counts as known, so only null and undefined are ruled out. An object whose
  // fields are all null brings up no section.
  const hasFeatures = Object.values(audioFeatures).some((value) => value !== null && value !== undefined);
  const hasMetadata = genres.length > 0 || Boolean(releaseYear);
  if (!hasFeatures && !hasMetadata && sources.length === 0) return <ListMessage>{text('details.none')}</ListMessage>;
  return (
    <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 4, paddingBlock: 1 }}>
      {hasFeatures && (
        <Section title="details.audio-features">
          <Features features={audioFeatures} />
        </Section>
      )}
      {hasMetadata && (
        <Section title="details.metadata">
          {releaseYear && <Line label="details.release-year">{releaseYear}</Line>}
          {genres.length > 0 && (
            <Line label="details.genres">
              <Stack direction="row" sx={{ flexWrap: 'wrap', justifyContent: 'end', gap: 0.5 }}>
                {genres.map((genre) => (
                  <Chip key={genre} size="small" label={genre} />
                ))}
              </Stack>
            </Line>
          )}
        </Section>
      )}
      {sources.length > 0 && (
        <Section title="details.available-on">
          {sources.map((source) => (
            <Source key={`${source.service} ${source.external_id}`} source={source} />
          ))}
        </Section>
      )}
    </Stack>
  );
}

/**
 * The order here is the order of the lines on screen. The constant type makes the compiler demand
 * a label for each name in the record below.
 */
const SHARES = [
  'energy',
  'danceability',
  'valence',
  'acousticness',
  'instrumentalness',
  'speechiness',
  'liveness',
] as const;
const SHARE_LABELS: Record<(typeof SHARES)[number], MessageKey> = {
  energy: 'energy',
  danceability: 'details.danceability',
  valence: 'details.valence',
  acousticness: 'details.acousticness',
  instrumentalness: 'details.instrumentalness',
  speechiness: 'details.speechiness',
  liveness: 'details.liveness',
};

/**
 * Number.isFinite does not convert its argument, so null, NaN, infinities and numeric strings all
 * fail. Zero passes, which a plain truth test would drop.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value);

function Features({ features }: { features: AudioFeatures }) {
  const { bpm, musical_key: pitchClass, mode, loudness, time_signature: beats } = features;
  // Both halves are needed: a pitch class without a mode gives no key, and then the key line is
  // left out. Pitch class 0 is valid and gets through because the check is for a number, not for
  // truth.
  const key = isNumber(pitchClass) && isNumber(mode) ? pitchClassToCamelot(pitchClass, mode) : undefined;
  return (
    <>
      <Line label="bpm">{isNumber(bpm) && Math.round(bpm)}</Line>
      {key && (
        <Line label="key">
          <CamelotKeyBadge value={key} />
        </Line>
      )}
      {SHARES.map((share) => {
        // Shares are fractions shown as whole percentages without a sign: 0.734 becomes 73. A
        // missing one yields false, which Line turns into a dash.
        const value = features[share];
        return (
          <Line key={share} label={SHARE_LABELS[share]}>
            {isNumber(value) && Math.round(value * 100)}
          </Line>
        );
      })}
      <Line label="details.loudness">{isNumber(loudness) && `${loudness.toFixed(1)} dB`}</Line>
      {isNumber(beats) && <Line label="details.time-signature">{`${beats}/4`}</Line>}
    </>
  );
}

/**
 * A service that findSource does not know is shown under its raw identifier. The popularity is
 * added only if it is a number, and the button appears only for an address that passes the web
 * address check.
 */
function Source({ source }: { source: TrackSource }) {
  const text = useText();
  const { service, popularity, external_url: url } = source;
  const name = findSource(service)?.name ?? service;
  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 1, minHeight: 28 }}>
      <Typography variant="body2">
        {name} {isNumber(popularity) && text('details.popularity', { popularity })}
      </Typography>
      {url && isWebAddress(url) && (
        <Chip
          size="small"
          variant="outlined"
          label={text('details.open')}
          aria-label={text('details.open.name', { service: name })}
          onClick={() => openExternalUrl(url)}
        />
      )}
    </Stack>
  );
}

/**
 * Sections grow from a base of 220 pixels up to 360 and wrap inside the panel's row when they no
 * longer fit.
 */
function Section({ title, children }: { title: MessageKey; children: ReactNode }) {
  const text = useText();
  return (
    <section style={{ flex: '1 1 220px', maxWidth: 360 }}>
      <Typography variant="overline" component="h4" sx={{ color: 'text.secondary' }}>
        {text(title)}
      </Typography>
      {children}
    </section>
  );
}

/** Without a value it says so. */
function Line({ label, children }: { label: MessageKey; children: ReactNode }) {
  // Only the exact value false becomes a dash. Callers therefore write a check followed by the
  // value: a tempo of 0 still prints 0, while undefined would leave the place empty.
  const text = useText();
  return (
    <Stack direction="row" sx={{ justifyContent: 'space-between', gap: 2, minHeight: 24 }}>
      <Typography variant="body2" sx={{ color: 'text.secondary' }}>
        {text(label)}
      </Typography>
      <Typography variant="body2" component="div">
        {children === false ? '-' : children}
      </Typography>
    </Stack>
  );
}
