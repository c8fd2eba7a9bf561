/*
 * Makes the page on which a link to one streaming service is dropped, pasted, typed or chosen. A
 * build without the hosted cloud gets a page that says so instead. Otherwise one useLinkImport
 * holds the state of the page, and the drop zone and the text field both hand their text to its
 * take, so a link goes the same way however it comes in. Loading, an unreadable link and a failed
 * import are read from that same state and drawn around the field.
 */
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Autocomplete from '@mui/material/Autocomplete';
import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { type ComponentType, useState } from 'react';
import { hasHostedCloud } from '../../config/build-settings';
import { ReadFailure } from '../../kit/answers/read-failure';
import { HelpImageLink } from '../../kit/cards/help-image-link';
import { DropZone } from '../../kit/fields/drop-zone';
import { AppleMusicIcon, SpotifyIcon, TidalIcon } from '../../kit/icons/brand-icons';
import { useText } from '../../locales/use-text';
import { ImportsWithoutCloud } from '../imports-without-cloud';
import { STREAMING_SOURCES, type StreamingSource } from '../sources';
import { useCopyLinkPicture } from './copy-link-picture';
import { isShareLink, linkBeginnings, readShareLink } from './share-links';
import { useLinkImport } from './use-link-import';

/**
 * Keyed by the id of a source, like the colors of the help picture; a source without an entry here
 * would have no component to draw.
 */
const LOGOS = { spotify: SpotifyIcon, apple_music: AppleMusicIcon, tidal: TidalIcon };

/** The page on which a link to a service opens as a playlist. */
export function importPageOf(id: StreamingSource['id']): ComponentType {
  // The cast drops the undefined that find can return, so the id has to be one of
  // STREAMING_SOURCES.
  const source = STREAMING_SOURCES.find((one) => one.id === id) as StreamingSource;
  // Each call makes a new component type. Call it once per route and outside of drawing: React
  // would take a new type for another page, mount it afresh and lose what was entered.
  return () =>
    hasHostedCloud ? (
      <LinkImport source={source} />
    ) : (
      <ImportsWithoutCloud needs="streaming.needs-cloud" service={source.name} />
    );
}

/**
 * Dragging changes only the looks: the logo grows and the part below it turns transparent while
 * keeping its place.
 */
function LinkImport({ source }: { source: StreamingSource }) {
  const text = useText();
  const [isDragging, setDragging] = useState(false);
  // take is split off because the drop zone needs it too; the rest goes on to LinkField as a
  // whole, which picks out entry, change and problem.
  const { take, ...link } = useLinkImport(source);
  const service = source.name;
  const Logo = LOGOS[source.id];
  return (
    <Box sx={{ position: 'relative', display: 'flex', flexGrow: 1 }}>
      <DropZone
        format="url"
        onDragStart={() => setDragging(true)}
        onDragEnd={() => setDragging(false)}
        onDrop={([dropped]) => dropped && take(dropped)}
      >
        <Stack sx={{ flexGrow: 1, alignItems: 'center', gap: 2, padding: 2, paddingTop: '10vh', textAlign: 'center' }}>
          <Box sx={{ height: 32 }}>{link.isLoading && <CircularProgress size={32} />}</Box>
          <Logo
            sx={{ fontSize: 48, scale: isDragging ? '1.3' : '1', transition: 'scale 0.2s', pointerEvents: 'none' }}
          />
          <Typography variant="h4" component="h2">
            {text('streaming.drag', { service })}
          </Typography>
          {/* Unseen, but there: what goes from under the pointer takes a quick drop with it. */}
          <Stack sx={{ alignItems: 'center', gap: 2, width: '100%', opacity: isDragging ? 0 : 1 }}>
            <Typography sx={{ color: 'text.secondary' }}>{text('streaming.or')}</Typography>
            {link.isUnreadable && (
              <Alert severity="error" sx={{ textAlign: 'start' }}>
                <AlertTitle>{text('streaming.invalid', { service })}</AlertTitle>
                {text('streaming.invalid.explanation')}
              </Alert>
            )}
            {link.failure && (
              <ReadFailure message={text('streaming.failed')} error={link.failure} onRetry={link.retry} />
            )}
            <LinkField source={source} take={take} {...link} />
            {source.id === 'tidal' ? (
              <Typography sx={{ color: 'text.secondary' }}>{text('streaming.how.tidal')}</Typography>
            ) : (
              <HowToCopy source={source} />
            )}
          </Stack>
        </Stack>
      </DropZone>
    </Box>
  );
}

/**
 * Derived from what the hook returns, so a changed signature there shows up here as a type error.
 */
type LinkFieldProps = { source: StreamingSource } & Pick<
  ReturnType<typeof useLinkImport>,
  'entry' | 'change' | 'take' | 'problem'
>;

function LinkField({ source, entry, change, take, problem }: LinkFieldProps) {
  const text = useText();
  const placeholder = text('streaming.link', { service: source.name });
  return (
    <Autocomplete
      freeSolo
      disableClearable
      fullWidth
      // Only the text counts: the same one can be entered again.
      value=""
      options={linkBeginnings(source)}
      getOptionLabel={(option) => (typeof option === 'string' ? option : `${option.start}${option.kind}/`)}
      filterOptions={(options) => options.filter(({ start, kind }) => `${start}${kind}`.includes(entry.trim()))}
      inputValue={entry}
      onInputChange={(_event, value, reason) => reason !== 'reset' && change(value)}
      onChange={(_event, value) => take(typeof value === 'string' ? value : `${value.start}${value.kind}/`)}
      renderOption={({ key, ...option }, { start, kind }) => (
        <Box component="li" key={key} {...option}>
          <Box component="span" sx={{ color: 'text.secondary' }}>
            {start}
          </Box>
          <strong>{kind}</strong>
          <Box component="span" sx={{ color: 'text.secondary' }}>
            /...
          </Box>
        </Box>
      )}
      renderInput={(field) => (
        <TextField
          autoFocus
          {...field}
          placeholder={placeholder}
          error={Boolean(problem)}
          helperText={problem}
          onPaste={(event) => {
            const pasted = event.clipboardData.getData('text');
            // Text without a link of this service is pasted into the field as usual, where it can
            // still be edited. A whole message with a link in it counts as a link.
            if (!isShareLink(readShareLink(pasted, source))) return;
            // Without this the browser would also insert the pasted text into the field, after
            // take has already had it.
            event.preventDefault();
            take(pasted);
          }}
        />
      )}
      sx={{ maxWidth: 560 }}
    />
  );
}

/**
 * A component of its own because useCopyLinkPicture is a hook: hooks must not be called under a
 * condition, but a component may be left out, as it is for Tidal.
 */
function HowToCopy({ source }: { source: StreamingSource }) {
  const text = useText();
  return (
    <HelpImageLink
      imageSrc={useCopyLinkPicture(source)}
      imageAlt={text('streaming.how.picture', { service: source.name })}
    />
  );
}
