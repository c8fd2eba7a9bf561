/*
 * Loads the routing rules into the store and lets the user edit them as a draft. The outer
 * component starts the loading, the middle one waits for it or shows its failure, and the inner
 * one, mounted only after a successful load, works on the draft. The order matters, because saving
 * replaces the list as a whole. Outside the desktop application nothing is loaded, and a warning
 * stands in place of the list.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { errorOf } from '../../../common/failures';
import { ReadFailure } from '../../kit/answers/read-failure';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useDjPoolStore } from '../store/dj-pool-store';
import { DefaultDestination } from './default-destination';
import { newDraftRule } from './routing-draft';
import { RoutingRuleList } from './routing-rule-list';
import { useRoutingDraft } from './use-routing-draft';

/** Says which folder a download goes to. The rules are changed as a list and saved together. */
export function RoutingRulesEditor() {
  const text = useText();
  // The bridge to the main process exists only in the desktop application; without it there is
  // nobody to ask for the rules.
  const hasDesktop = globalThis.RendererBridge !== undefined;
  // The pools are loaded as well, because each row offers them as a condition. Neither call is
  // awaited: the components below follow the store.
  useEffect(() => {
    if (!hasDesktop) return;
    void useDjPoolStore.getState().loadSupportedPools();
    loadRules();
  }, [hasDesktop]);

  return (
    <Stack spacing={2.5}>
      <Typography variant="body2" sx={{ color: 'text.secondary' }}>
        {text('rules.introduction')}
      </Typography>
      {!hasDesktop && <Alert severity="warning">{text('rules.desktop-only')}</Alert>}
      <DefaultDestination />
      <Divider />
      <div>
        <Typography variant="h5" component="h2">
          {text('rules.heading')}
        </Typography>
        <Typography variant="caption" sx={{ color: 'text.secondary' }}>
          {text('rules.hint')}
        </Typography>
      </div>
      {hasDesktop && <RuleList />}
    </Stack>
  );
}

/** A failure is kept in the store, and shown. */
const loadRules = () =>
  void useDjPoolStore
    .getState()
    .loadRoutingRules()
    .catch(() => {});

function RuleList() {
  const text = useText();
  const hasLoaded = useDjPoolStore((store) => store.hasLoadedRoutingRules);
  const failure = useDjPoolStore((store) => store.routingRulesError);

  // An empty list would be taken for the truth, and saving it would delete every rule.
  if (!hasLoaded && failure) {
    // Only for a failure before the first successful load. Trying again runs the same loadRules as
    // opening the page.
    return <ReadFailure message={text('rules.not-read')} error={errorOf(failure)} onRetry={loadRules} />;
  }
  // Neither loaded nor failed means that the answer is still to come.
  if (!hasLoaded) return <CircularProgress size={20} aria-label={text('rules.loading')} />;
  return <LoadedRules />;
}

function LoadedRules() {
  const text = useText();
  // Here the rules have been loaded once, so a failure is shown above the list and the draft stays
  // in view.
  const failure = useDjPoolStore((store) => store.routingRulesError);
  // A new rule goes to the end of the draft and starts without a destination. Reset needs changes
  // to undo; saving also needs a complete draft. While a save runs, adding and resetting are
  // disabled and the save button shows its progress.
  const { draft, setDraft, save, reset, isSaving, isIncomplete, hasChanges } = useRoutingDraft();
  return (
    <>
      {failure && <Alert severity="error">{explainFailure(failure, text)}</Alert>}
      <RoutingRuleList rules={draft} onChange={setDraft} />
      <Button
        variant="outlined"
        startIcon={<AddRounded />}
        disabled={isSaving}
        onClick={() => setDraft([...draft, newDraftRule()])}
        sx={{ alignSelf: 'flex-start' }}
      >
        {text('rules.add')}
      </Button>
      <Divider />
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', justifyContent: 'flex-end' }}>
        {isIncomplete && (
          <Typography variant="caption" color="warning" sx={{ marginInlineEnd: 'auto' }}>
            {text('rules.incomplete')}
          </Typography>
        )}
        <Button
          color="secondary"
          disabled={!hasChanges || isSaving}
          aria-label={text('rules.reset-label')}
          onClick={() => void reset()}
        >
          {text('rules.reset')}
        </Button>
        <Button
          variant="contained"
          disabled={!hasChanges || isIncomplete}
          loading={isSaving}
          aria-label={text('rules.save-label')}
          onClick={() => void save()}
        >
          {text('save')}
        </Button>
      </Stack>
    </>
  );
}
