/*
 * Tests the store of the text tools against a faked main process. Each request lands in asked and
 * stays open until the test answers or fails it, so a test can change the store in between. The
 * store is one instance for all tests, which is why its state is put back before each of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TextToolChange, TextToolEdit } from '../../common/tags';

// Set before the store is imported, so that a module which reads localStorage while it loads finds
// it there and empty.
vi.stubGlobal('localStorage', { getItem: () => null });
/**
 * A static import would be hoisted above the stub.
 */
const { useTextToolsStore } = await import('./text-tools-store');
/**
 * Has to be called for each reading, since a change replaces the state object and an older one
 * keeps its old values.
 */
const store = useTextToolsStore.getState;
const initial = store();

/** Requests of the window that wait for their answers. */
let asked: { channel: string; args: unknown[]; answer(value: unknown): void; fail(message: string): void }[];

beforeEach(() => {
  asked = [];
  const invoke = (channel: string, ...args: unknown[]) =>
    new Promise((resolve, reject) => {
      // Hands out the promise's own resolve and reject, so the test decides when and in which
      // order answers arrive.
      asked.push({ channel, args, answer: resolve, fail: (message) => reject(new Error(message)) });
    });
  vi.stubGlobal('RendererBridge', { ipc: { invoke } });
  // The second argument replaces the state instead of merging into it; initial holds the actions
  // too, so none are lost. The preview counter in the store's closure counts on, which is fine as
  // it is only compared for equality.
  useTextToolsStore.setState(initial, true);
});
afterEach(() => vi.unstubAllGlobals());

const change = (trackId: number, newValue: string): TextToolChange => ({
  trackId,
  trackTitle: '',
  trackArtist: '',
  filePath: '/song.mp3',
  field: 'title',
  currentValue: 'old',
  newValue,
});

/**
 * Relies on the request being in asked by the time runPreview returns its promise.
 */
async function preview(...changes: TextToolChange[]) {
  const shown = store().runPreview();
  asked.at(-1)?.answer(changes);
  await shown;
}

test('only the selected changes are made, together with the values they were shown for', async () => {
  await preview(change(1, 'A'), change(2, 'B'), change(3, 'C'));
  expect([...store().selectedItems]).toEqual([1, 1, 1]);
  // Takes out the middle row, so tracks 1 and 3 remain.
  store().setSelectedItems(Uint8Array.of(1, 0, 1));
  const applied = store().applyChanges();
  expect(asked.at(-1)?.args[0]).toEqual([
    { trackId: 1, field: 'title', currentValue: 'old', newValue: 'A' },
    { trackId: 3, field: 'title', currentValue: 'old', newValue: 'C' },
  ] satisfies TextToolEdit[]);
  asked.at(-1)?.answer({ successCount: 1, failedCount: 1 });
  expect(await applied).toEqual({ successCount: 1, failedCount: 1 });
  expect(store()).toMatchObject({ previewResults: [], isApplying: false, isPreviewStale: true });
});

test('a preview counts only for the options and the page that it was asked for', async () => {
  const late = store().runPreview();
  // Changing the tool raises the counter, so the answer to the first request is dropped.
  store().setOperation('strip-urls');
  asked[0]?.answer([change(1, 'A')]);
  await late;
  expect(store()).toMatchObject({ previewResults: [], isPreviewStale: true });

  const outdated = store().runPreview();
  // An option, in contrast, leaves the counter alone: the rows still arrive, but stay marked as
  // stale.
  store().setOption('stripEmails', false);
  asked[1]?.answer([change(1, 'A')]);
  await outdated;
  expect(store()).toMatchObject({ previewResults: [{ newValue: 'A' }], isPreviewStale: true });

  const failed = store().runPreview();
  asked[2]?.fail('no library');
  await expect(failed).rejects.toThrow('no library');
  expect(store()).toMatchObject({ previewResults: [], isPreviewLoading: false, isPreviewStale: true });
});

test('each tool remembers its tags and options, but not what was searched for', () => {
  store().setFindReplaceConfig({ find: 'x', wholeWord: true });
  store().setOperation('convert-ascii');
  store().setFields(['title']);
  store().clearPreview();
  store().setOperation('find-replace');
  // No tags were set for find-replace, so it falls back to all ten.
  expect(store().fields).toHaveLength(10);
  expect(store().findReplaceConfig).toMatchObject({ find: '', wholeWord: true });
  store().setOperation('convert-ascii');
  expect(store().fields).toEqual(['title']);
});

test('characters are left alone by group, and without any choice none is named', async () => {
  store().setOperation('convert-ascii');
  await preview();
  // Leaves only this group to be converted, so the characters of all the others must be listed as
  // excluded.
  store().setOption('convertAsciiSelectedGroups', ['é è ê ë → e']);
  await preview();
  const operations = asked.map(({ args: [request] }) => (request as { operation: object }).operation);
  expect(operations[0]).toEqual({ type: 'convert-ascii' });
  expect(operations[1]).toMatchObject({ excludeChars: expect.arrayContaining(['á', 'å', 'ř']) });
  expect(operations[1]).not.toMatchObject({ excludeChars: expect.arrayContaining(['é']) });
});

test('many changes are told in parts, and the answer to the last one counts', async () => {
  await preview(...Array.from({ length: 6000 }, (_, track) => change(track, 'new')));
  const applied = store().applyChanges();
  // Skips the first request, which was the preview.
  const sent = () => asked.slice(1).map(({ args: [edits, part] }) => [(edits as TextToolEdit[]).length, part]);
  const listId = expect.any(String);
  asked.at(-1)?.answer({ successCount: 0, failedCount: 0 });
  // The second part may not have gone out yet at this point, hence the polling.
  await expect.poll(sent).toEqual([
    [5000, { listId, isLast: false }],
    [1000, { listId, isLast: true }],
  ]);
  asked.at(-1)?.answer({ successCount: 5999, failedCount: 1 });
  expect(await applied).toEqual({ successCount: 5999, failedCount: 1 });
});
