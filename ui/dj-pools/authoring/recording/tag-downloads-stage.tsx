/*
 * Lets the user collect the downloads of a song and give each one a name before the recording goes
 * on. The captured variants and the listening state live in the wizard: TagDownloadsStage lists
 * the variants, Listener shows what the next click on the site is taken for, and VariantCard edits
 * one variant by its id. Changes go out through the functions of recording-wizard and return as
 * new props or selected state. The stage can be finished once there is at least one variant and
 * none lacks a name.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Alert from '@mui/material/Alert';
import Autocomplete from '@mui/material/Autocomplete';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import type { CapturedVariant } from '../../../../common/dj-pool-authoring';
import { useAuthoringText } from '../texts/use-authoring-text';
import {
  cancelCapture,
  capturePreview,
  changeVariant,
  finishVariantCapture,
  listen,
  pauseListening,
  removeVariant,
  useRecordingWizard,
} from './recording-wizard';

/**
 * Offered as help, not as a limit: the field in VariantCard is freeSolo and takes other names too.
 */
const VARIANT_TAG_SUGGESTIONS = [
  'Clean Edit',
  'Clean Extended',
  'Dirty Edit',
  'Dirty Extended',
  'Clean Acapella',
  'Dirty Acapella',
  'Instrumental',
  'Intro',
  'Quick Hit',
  'Remix',
];

/** Each download that the user clicks on the site becomes a version, which they name here. */
export function TagDownloadsStage() {
  const words = useAuthoringText();
  const variants = useRecordingWizard(({ capturedVariants }) => capturedVariants);
  // Blanks do not count as a name. The tags 'Intro', '' and '  ' give 2, which shows the warning
  // and locks the button at the end.
  const unlabelled = variants.filter(({ tag }) => !tag.trim()).length;
  // With no variants unlabelled is 0 as well, so the button has to check for the empty list
  // separately.
  return (
    <Stack spacing={1.5} data-testid="tag-downloads-stage" sx={{ marginTop: 1 }}>
      <Typography variant="body2">{words('tag.introduction')}</Typography>
      <Listener />
      {variants.length === 0 && (
        <Alert severity="info" data-testid="tag-downloads-empty">
          {words('tag.none')}
        </Alert>
      )}
      {variants.map((variant) => (
        <VariantCard key={variant.id} variant={variant} />
      ))}
      {unlabelled > 0 && (
        <Alert severity="warning" data-testid="tag-downloads-untagged-warning">
          {words('tag.unlabelled', { count: unlabelled })}
        </Alert>
      )}
      <Button
        variant="contained"
        disabled={variants.length === 0 || unlabelled > 0}
        data-testid="tag-downloads-done"
        onClick={() => void finishVariantCapture()}
      >
        {words('tag.done')}
      </Button>
    </Stack>
  );
}

/**
 * One banner in three states: waiting for a preview, listening, or paused. All three share a test
 * id, so a test tells them apart by text or button.
 */
function Listener() {
  const words = useAuthoringText();
  const { isListening, pendingPreviewForVariantId } = useRecordingWizard();
  // Comes first, whatever isListening says. While a preview is awaited there is nothing to pause
  // or resume here; the button that cancels stands on the card of that variant.
  if (pendingPreviewForVariantId)
    return (
      <Alert severity="info" variant="filled" data-testid="tag-downloads-status-banner">
        {words('tag.listening-preview')}
      </Alert>
    );
  // The filled banner marks listening and the outlined one a pause, and the button always offers
  // the opposite of the present state.
  return (
    <Alert
      severity="info"
      icon={false}
      variant={isListening ? 'filled' : 'outlined'}
      data-testid="tag-downloads-status-banner"
      action={
        isListening ? (
          <Button
            size="small"
            color="inherit"
            data-testid="tag-downloads-pause-listener"
            onClick={() => void pauseListening()}
          >
            {words('tag.pause')}
          </Button>
        ) : (
          <Button
            size="small"
            color="inherit"
            data-testid="tag-downloads-resume-listener"
            onClick={() => void listen()}
          >
            {words('tag.resume')}
          </Button>
        )
      }
    >
      {words(isListening ? 'tag.listening' : 'tag.paused')}
      <Typography variant="caption" component="p">
        {words(isListening ? 'tag.listening-hint' : 'tag.paused-hint')} {isListening && words('tag.pause-hint')}
      </Typography>
    </Alert>
  );
}

/** The user is looking at the site. When they come back, the card is in sight and waits for its name. */
function showCard(card: HTMLElement | null): void {
  // Used as a ref and declared outside the component, so it stays the same function between
  // renders. React therefore calls it when a card appears and, with null, when it goes. An inline
  // function would run at each redraw and could pull the focus away from another card while the
  // user types there.
  card?.scrollIntoView({ block: 'nearest' });
  const field = card?.querySelector('input');
  // A card that already has a name does not take the focus. preventScroll keeps the position that
  // scrollIntoView has just chosen. With null both calls do nothing.
  if (!field?.value) field?.focus({ preventScroll: true });
}

function VariantCard({ variant: { id, tag, downloadStep, previewStep } }: { variant: CapturedVariant }) {
  const words = useAuthoringText();
  // This is the id of whichever card waits for a preview, not just of this one. If it is 'b', card
  // 'a' has its preview button disabled with the usual label, while card 'b' shows the prompt to
  // click and a cancel button.
  const pendingId = useRecordingWizard(({ pendingPreviewForVariantId }) => pendingPreviewForVariantId);
  const isPending = pendingId === id;
  // The text of the element that was clicked helps to tell unnamed cards apart. Without a target,
  // or with nothing but blanks in it, the separator is left out too.
  const clicked = downloadStep.target?.textContent.trim();
  // The text of the name field is not kept here: typing, picking and clearing all reach
  // changeVariant through onInputChange and come back as inputValue. The tag is stored untrimmed,
  // so blanks can be typed between words. Once previewStep is there, the whole preview row goes,
  // and the heading says that both were captured.
  return (
    <Box
      ref={showCard}
      data-testid={`tag-downloads-card-${id}`}
      sx={{ border: 1, borderColor: 'divider', borderRadius: 1, padding: 1.5 }}
    >
      <Stack direction="row" sx={{ alignItems: 'center', marginBottom: 1 }}>
        <Typography variant="caption" noWrap sx={{ flexGrow: 1 }}>
          {words(previewStep ? 'tag.captured-both' : 'tag.captured')}
          {clicked && ` · ${clicked}`}
        </Typography>
        <IconButton
          size="small"
          aria-label={words('tag.remove', { label: tag.trim() || id })}
          data-testid={`tag-downloads-remove-${id}`}
          onClick={() => void removeVariant(id)}
        >
          <DeleteOutlined fontSize="small" />
        </IconButton>
      </Stack>
      <Autocomplete
        freeSolo
        size="small"
        options={VARIANT_TAG_SUGGESTIONS}
        inputValue={tag}
        onInputChange={(_event, value) => changeVariant(id, { tag: value })}
        renderInput={(field) => (
          <TextField {...field} label={words('tag.tag')} data-testid={`tag-downloads-tag-${id}`} />
        )}
      />
      {!previewStep && (
        <Stack direction="row" spacing={1} sx={{ marginTop: 1 }}>
          <Button
            size="small"
            disabled={pendingId !== undefined}
            data-testid={`tag-downloads-add-preview-${id}`}
            onClick={() => void capturePreview(id)}
          >
            {words(isPending ? 'tag.click-preview' : 'tag.add-preview')}
          </Button>
          {isPending && (
            <Button
              size="small"
              data-testid={`tag-downloads-cancel-preview-${id}`}
              onClick={() => void cancelCapture()}
            >
              {words('tag.cancel')}
            </Button>
          )}
        </Stack>
      )}
    </Box>
  );
}
