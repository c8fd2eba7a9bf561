/*
 * Frames a text tool with its header, options, tags, buttons and results. Mounting it selects the
 * operation in the store, and leaving it drops the preview. Submitting the options runs a preview,
 * whose rows bring up the search field and the table, and applying writes the selected rows. The
 * component itself keeps little more than the search text; the rest comes from the store.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import ManageSearchRounded from '@mui/icons-material/ManageSearchRounded';
import Button from '@mui/material/Button';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { type ReactNode, type SubmitEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { Link } from 'react-router';
import { MainCard } from '../kit/cards/main-card';
import { SearchField } from '../kit/fields/search-field';
import { PageHeader } from '../kit/page/page-header';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { TextToolFieldPicker } from './text-tool-field-picker';
import { TextToolPreviewTable } from './text-tool-preview-table';
import { TextToolPreviewToolbar } from './text-tool-preview-toolbar';
import { countSelected, type TextToolId, useTextToolsStore } from './text-tools-store';
import { useTextToolActions } from './use-text-tool-actions';

interface TextToolLayoutProps {
  operation: TextToolId;
  description: MessageKey;
  /** Stands above the tags that the tool can look through. */
  fieldDescription: MessageKey;
  /**
   * False while the tool's options do not yet suffice for a preview; counts as true when left out.
   */
  canPreview?: boolean;
  /** The tool's own options. */
  children: ReactNode;
}

/** A text tool: its options, the tags it looks through, and what it would change there. */
export function TextToolLayout({ description, ...tool }: TextToolLayoutProps) {
  const text = useText();
  // Without the bridge to the main process TextTool is not mounted at all, so the store stays
  // untouched and no request is made.
  return (
    <>
      <PageHeader
        description={text(description)}
        titleActions={
          <Button size="small" component={Link} to="/music/genres">
            {text('genre-fixer')}
          </Button>
        }
      />
      {globalThis.RendererBridge ? <TextTool {...tool} /> : <MainCard>{text('text-tools.desktop-only')}</MainCard>}
    </>
  );
}

/**
 * Separate from TextToolLayout because hooks cannot be called conditionally: in here they run only
 * where the bridge exists.
 */
function TextTool({
  operation,
  fieldDescription,
  canPreview = true,
  children,
}: Omit<TextToolLayoutProps, 'description'>) {
  const text = useText();
  // Ties the preview button to the form, which it stands outside of. Enter in a text box therefore
  // acts like a click on it, and does nothing while the button is disabled.
  const optionsId = useId();
  const [searchQuery, setSearchQuery] = useState('');
  const { fields, previewResults, selectedItems, isPreviewLoading, isPreviewStale, isApplying } = useTextToolsStore();
  const selectedCount = countSelected(selectedItems);
  const { setOperation, clearPreview } = useTextToolsStore.getState();
  // A layout effect runs before the browser paints, so the tags and rows of the tool shown before
  // do not flash up. The returned cleanup also makes the store ignore a preview that is still on
  // its way.
  useLayoutEffect(() => {
    setOperation(operation);
    return clearPreview;
  }, [operation, setOperation, clearPreview]);
  const { preview, apply } = useTextToolActions();
  const results = useRef<HTMLDivElement>(null);
  // In a small window they begin below its end, where nobody would notice them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each preview is shown
  useEffect(() => {
    // Scrolls no further than needed, and not at all when the results are in full view. When the
    // list is emptied there is no element, and nothing happens.
    results.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }, [previewResults]);

  const onSubmit = (event: SubmitEvent) => {
    event.preventDefault();
    // A search typed for the earlier rows would otherwise hide some of the new ones.
    setSearchQuery('');
    // The promise can be dropped because preview turns a failure into a notice itself.
    void preview();
  };
  const hasRows = previewResults.length > 0;
  // The two buttons take turns: preview needs stale settings, apply needs a preview that still
  // fits them, so what is written is what was shown. Without rows, a stale state means that
  // nothing was asked yet and gives the hint, and a fresh one means that nothing was found.
  return (
    <>
      <MainCard>
        <form id={optionsId} onSubmit={onSubmit}>
          {children}
        </form>
        <Divider sx={{ marginBlock: 2 }} />
        <TextToolFieldPicker description={text(fieldDescription)} />
        <Stack direction="row" sx={{ alignItems: 'center', gap: 1, marginTop: 2, flexWrap: 'wrap' }}>
          {hasRows && (
            <SearchField
              label={text('text-tools.search')}
              value={searchQuery}
              onChange={(event) => setSearchQuery(event.target.value)}
              onClear={() => setSearchQuery('')}
            />
          )}
          <Button
            type="submit"
            form={optionsId}
            variant="outlined"
            loading={isPreviewLoading}
            loadingPosition="start"
            startIcon={<ManageSearchRounded />}
            disabled={!canPreview || fields.length === 0 || isApplying || !isPreviewStale}
            sx={{ marginInlineStart: 'auto' }}
          >
            {text(isPreviewLoading ? 'text-tools.scanning' : 'text-tools.preview')}
          </Button>
          <Button
            variant="contained"
            loading={isApplying}
            loadingPosition="start"
            startIcon={<CheckRounded />}
            disabled={selectedCount === 0 || isPreviewStale}
            onClick={() => void apply()}
          >
            {text(isApplying ? 'text-tools.applying' : 'text-tools.apply', { count: selectedCount })}
          </Button>
        </Stack>
      </MainCard>
      {hasRows && (
        <Stack ref={results} sx={{ flex: '1 1 0', minHeight: 320, marginTop: 2 }}>
          <TextToolPreviewToolbar />
          <TextToolPreviewTable searchQuery={searchQuery} />
        </Stack>
      )}
      {!hasRows && !isPreviewLoading && !isApplying && fields.length > 0 && (
        <Typography sx={{ marginTop: 4, textAlign: 'center', color: 'text.secondary' }}>
          {text(isPreviewStale ? 'text-tools.hint' : 'text-tools.nothing-found')}
        </Typography>
      )}
    </>
  );
}
