/*
 * Holds the options of all text tools, the tags chosen for each, and the preview of the selected
 * one. runPreview sends what buildOperation makes of the options and turns the answer into
 * numbered rows, all selected; applyChanges passes the selected rows to applyEdits. A counter
 * tells late answers from the current one, while isPreviewStale records that the settings have
 * moved on since the request.
 */
import { create } from 'zustand';
import {
  TEXT_TOOL_FIELDS,
  type TextToolChange,
  type TextToolField,
  type TextToolOperation,
  type TextToolResult,
} from '../../common/tags';
import { askMain } from '../kit/ask-main';
import type { RowSelection } from '../kit/table/row-selection';
import { useTableStore } from '../kit/table/table-store';
import { useMetadataQueueStore } from '../tags/metadata-queue-store';
import { applyEdits } from './apply-edits';
import { ASCII_CHARACTER_GROUPS, type AsciiCharacterGroup, charactersOf } from './ascii-character-groups';

export type TextToolId = TextToolOperation['type'];
/**
 * Picks the member of the union with this type, so the option types below follow the operations
 * that are sent.
 */
type OperationOf<Id extends TextToolId> = Extract<TextToolOperation, { type: Id }>;

type FindReplaceConfig = Omit<OperationOf<'find-replace'>, 'type'>;
export type ChangeCaseMode = OperationOf<'change-case'>['mode'];
export type StripUrlsMode = OperationOf<'strip-urls'>['mode'];

/** The rows are numbered as the main process sent them. */
export type PreviewRow = TextToolChange & { id: number };

interface TextToolOptions {
  findReplaceConfig: FindReplaceConfig;
  changeCaseMode: ChangeCaseMode;
  /**
   * The groups to convert; the request names the characters of the others instead.
   */
  convertAsciiSelectedGroups: readonly AsciiCharacterGroup[];
  stripUrlsMode: StripUrlsMode;
  stripEmails: boolean;
}

interface TextToolsState extends TextToolOptions {
  selectedOperation: TextToolId;
  /** The tags that the tool looks through. */
  fields: readonly TextToolField[];
  /**
   * A tool has an entry only once setFields was called for it.
   */
  fieldsByOperation: Partial<Record<TextToolId, readonly TextToolField[]>>;
  previewResults: PreviewRow[];
  /**
   * One byte for each row, 1 when selected, at the index that equals the row's id.
   */
  selectedItems: Uint8Array;
  isPreviewLoading: boolean;
  isApplying: boolean;
  /** What was asked for last is no longer what the user has set, or no longer what the library holds. */
  isPreviewStale: boolean;

  setOperation(operation: TextToolId): void;
  setFields(fields: readonly TextToolField[]): void;
  setFindReplaceConfig(part: Partial<FindReplaceConfig>): void;
  setOption<Name extends keyof TextToolOptions>(name: Name, value: TextToolOptions[Name]): void;
  setSelectedItems(selection: RowSelection): void;
  selectAll(): void;
  deselectAll(): void;
  runPreview(): Promise<void>;
  /** Changes the selected rows. */
  applyChanges(): Promise<TextToolResult>;
  clearPreview(): void;
}

export const PREVIEW_TABLE = 'text-tools-preview';
/**
 * Its arrays are shared between states, so they must be replaced and never altered in place.
 */
const NO_PREVIEW = { previewResults: [], selectedItems: new Uint8Array(), isPreviewLoading: false };

/** What the user has set in the text tools, which lasts as long as the window, and what the tool on show would change. */
export const useTextToolsStore = create<TextToolsState>((set, get) => {
  /** An answer to any preview but this one comes too late. */
  let latestPreview = 0;
  // Only returns the state to set, so callers can merge it with their own changes into a single
  // update.
  const dropPreview = () => {
    latestPreview += 1;
    return { ...NO_PREVIEW, isPreviewStale: true };
  };

  return {
    selectedOperation: 'find-replace',
    fields: TEXT_TOOL_FIELDS,
    fieldsByOperation: {},
    findReplaceConfig: { find: '', replace: '', caseSensitive: false, wholeWord: false, removeEmptyBrackets: false },
    changeCaseMode: 'titlecase',
    convertAsciiSelectedGroups: ASCII_CHARACTER_GROUPS,
    stripUrlsMode: 'remove-url',
    stripEmails: true,
    ...NO_PREVIEW,
    isApplying: false,
    isPreviewStale: true,

    setOperation: (selectedOperation) =>
      set(({ fieldsByOperation }) => ({
        ...dropPreview(),
        selectedOperation,
        fields: fieldsByOperation[selectedOperation] ?? firstFieldsOf(selectedOperation),
      })),
    setFields: (fields) =>
      set(({ selectedOperation, fieldsByOperation }) => ({
        fields,
        fieldsByOperation: { ...fieldsByOperation, [selectedOperation]: fields },
        isPreviewStale: true,
      })),
    setFindReplaceConfig: (part) => get().setOption('findReplaceConfig', { ...get().findReplaceConfig, ...part }),
    // Leaves the rows on show and lets a pending answer come in; applying is blocked by the stale
    // mark alone.
    setOption: (name, value) => set({ [name]: value, isPreviewStale: true }),

    setSelectedItems: (selection) => set({ selectedItems: selection as Uint8Array }),
    selectAll: () => set(({ previewResults }) => ({ selectedItems: everyRowOf(previewResults) })),
    deselectAll: () => set(({ previewResults }) => ({ selectedItems: new Uint8Array(previewResults.length) })),

    runPreview: async () => {
      // Anything that starts or drops a preview raises the counter, so after the wait a difference
      // means that this call was overtaken.
      const preview = ++latestPreview;
      const { fields } = get();
      // The stale mark is cleared before the request and not with the answer, or an option changed
      // in the meantime would go unnoticed.
      set({ ...NO_PREVIEW, isPreviewLoading: true, isPreviewStale: false });
      // Each preview begins in the order of the library: to sort half a million rows at once takes seconds.
      useTableStore.getState().setSorting(PREVIEW_TABLE, []);
      try {
        const changes = await askMain('text-tools:preview', { operation: buildOperation(get()), fields: [...fields] });
        if (preview !== latestPreview) return;
        // The id is the index in the answer, which is what links a row to its byte in
        // selectedItems even when the table sorts or filters. The received objects are extended
        // and not copied, as there can be very many.
        const previewResults = changes.map((change, id) => Object.assign(change, { id }));
        set({ previewResults, selectedItems: everyRowOf(previewResults), isPreviewLoading: false });
      } catch (error) {
        // The failure of an overtaken preview is swallowed; that of the current one allows another
        // try and goes on to the caller.
        if (preview !== latestPreview) return;
        set({ isPreviewLoading: false, isPreviewStale: true });
        throw error;
      }
    },

    applyChanges: async () => {
      const { previewResults, selectedItems } = get();
      // Has to work on the values read above, since the next step empties both. A selection of [1,
      // 0, 1] keeps the rows with ids 0 and 2.
      const changes = previewResults.filter(({ id }) => selectedItems[id]);
      // The rows go before the writing starts, because their current values are about to change
      // and an empty selection keeps the apply button from sending them twice.
      set({ ...dropPreview(), isApplying: true });
      try {
        const result = await applyEdits(changes);
        if (result.successCount > 0) useMetadataQueueStore.getState().setManualWriteActive();
        return result;
      } finally {
        // Runs after a failure as well; the preview stays dropped then, too.
        set({ isApplying: false });
      }
    },

    clearPreview: () => {
      set(dropPreview());
      // Only the two texts are emptied, while the switches keep their setting.
      get().setFindReplaceConfig({ find: '', replace: '' });
    },
  };
});

/** "Am" and "AM" are different keys, so only who asks for it has their case changed. */
const firstFieldsOf = (operation: TextToolId) =>
  operation === 'change-case' ? TEXT_TOOL_FIELDS.filter((field) => field !== 'key') : TEXT_TOOL_FIELDS;

const everyRowOf = (rows: PreviewRow[]) => new Uint8Array(rows.length).fill(1);
/**
 * Adds up the ones and zeros: [1, 0, 1] gives 2, and an empty selection gives 0.
 */
export const countSelected = (selection: Uint8Array) => selection.reduce((count, isSelected) => count + isSelected, 0);

/**
 * Sends the options of the selected tool only. Each operation type needs a case here, as the
 * function has no return after the switch.
 */
function buildOperation(state: Pick<TextToolsState, 'selectedOperation' | keyof TextToolOptions>): TextToolOperation {
  switch (state.selectedOperation) {
    case 'find-replace':
      return { type: 'find-replace', ...state.findReplaceConfig };
    case 'change-case':
      return { type: 'change-case', mode: state.changeCaseMode };
    case 'convert-ascii': {
      // The groups that are not selected, whose characters must stay as they are. When there are
      // none, false is spread, which adds nothing, so the request has no excludeChars at all.
      const kept = ASCII_CHARACTER_GROUPS.filter((group) => !state.convertAsciiSelectedGroups.includes(group));
      return { type: 'convert-ascii', ...(kept.length > 0 && { excludeChars: kept.flatMap(charactersOf) }) };
    }
    case 'strip-urls':
      return { type: 'strip-urls', mode: state.stripUrlsMode, stripEmails: state.stripEmails };
  }
}
