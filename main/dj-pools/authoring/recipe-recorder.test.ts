/*
 * Drives a recorder against a test pool whose site is open in a window: a test starts a capture
 * and, while that waits, does in the page what should settle it. The pool and its window are
 * shared by all tests, while the recorder and its recording are renewed before each one. What is
 * done in the page waits for the hook that a capture leaves there, so a click cannot come before
 * the capture that has to notice it.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import type { StepKind } from '../../../common/dj-pool-authoring';
import { openTestPool, type TestPool } from '../testing';
import { RecipeRecorder } from './recipe-recorder';

const slug = 'spinvault';
let pool: TestPool;
let recorder: RecipeRecorder;
let id: string;

// The window has to be shown before the first recording, because startRecording refuses a pool
// whose site is not shown.
beforeAll(async () => {
  pool = await openTestPool();
  await pool.sessions.showWindow(slug);
});
afterAll(async () => {
  await pool.hideWindow();
  await pool.close();
});
// Before the first test there is no recorder yet, so the abort is passed over. Later it ends a
// recording that a test left open, together with a capture that may still wait in the shared page.
// For one that was finished it does nothing.
beforeEach(() => {
  recorder?.abortRecording(id);
  recorder = new RecipeRecorder(pool.sessions);
  id = recorder.startRecording(slug).recordingId;
});

const KINDS: StepKind[] = ['navigate', 'click-search', 'submit-search', 'click-result'];
/**
 * Steps count from 1 and the array from 0, so capture(2) asks for 'click-search'. Step 6 lies past
 * the end of the array and falls back to 'confirm'.
 */
const capture = (step: number) => recorder.captureStep(id, step, KINDS[step - 1] ?? 'confirm', true);

/** Does something in the page as soon as it is watched there. */
const act = (code: string) =>
  expect
    .poll(() =>
      pool.session.view.glance(`(() => {
        if (!globalThis.__harbenlowRecorder?.__cancelStep) return false;
        ${code}
        return true;
      })()`),
    )
    .toBe(true);
/**
 * The selector is turned into a quoted literal, so the quotes in [name="q"] survive being pasted
 * into the code. The click happens once, since the true that act gives back ends its polling.
 */
const click = (selector: string) => act(`document.querySelector(${JSON.stringify(selector)}).click()`);
/**
 * A key event made by a script does not submit a form by itself, so the form is submitted
 * explicitly. That waits for a timeout, which lets the listeners see the key before the page is
 * left.
 */
const search = (text: string) =>
  act(`const field = document.querySelector('[name="q"]');
    field.value = ${JSON.stringify(text)};
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    setTimeout(() => field.form.submit());`);

/**
 * Takes a recording through steps 1 to 3 and waits for both tracks, so that callers can go on with
 * step 4. The capture and the click run side by side: the click needs the hook of the capture, and
 * the capture needs the click to end.
 */
async function recordSearch(): Promise<void> {
  await capture(1);
  const [clicked] = await Promise.all([capture(2), click('[name="q"]')]);
  expect(clicked.target).toMatchObject({ tagName: 'input', attrs: { type: 'search' } });
  await Promise.all([capture(3), search('Slow Signal')]);
  await expect.poll(() => pool.session.view.glance("document.querySelectorAll('.track').length")).toBe(2);
}

describe('a recording of how a pool is searched', () => {
  it('holds what the user did, with the versions that they clicked', async () => {
    await recordSearch();
    const [result] = await Promise.all([capture(4), click('.track .title')]);
    expect(result.parents?.[0]).toMatchObject({ tagName: 'li', attrs: { class: 'track' } });
    expect(pool.session.view.url).toContain('/search?q=Slow+Signal');

    const [clean] = await Promise.all([recorder.captureVariant(id, { tag: '' }), click('.track a.download')]);
    expect(clean.step.target?.textContent).toBe('Clean');
    recorder.finishVariants(id);
    // Only steps 1 to 4 are stored here, since a variant does not count as a step. The async
    // wrapper turns the synchronous throw into a rejection. The throw comes before the recording
    // is torn down, so step 6 can still be captured.
    await expect(async () => recorder.finishRecording(id)).rejects.toThrow('only 4 of 5 steps captured');
    await capture(6);

    const recording = recorder.finishRecording(id);
    expect(recording).toMatchObject({ slug, capturedQuery: 'Slow Signal', variants: [{ id: clean.variantId }] });
    // 5 is the place of the variant loop, and what is captured there goes to the variants instead.
    expect(recording.steps.map(({ stepIndex }) => stepIndex)).toEqual([1, 2, 3, 4, 6]);
    expect(recording.steps[2]).toMatchObject({ submitStrategy: 'enter-key' });
  });

  it('begins on the homepage also when the window shows that the site was out of reach', async () => {
    // The address cannot be loaded, and the view then has no url. Step 1 has to answer with the
    // homepage all the same.
    await pool.session.view.glance(`location.href = 'https://www.spinvault.test:1/'`);
    await expect.poll(() => pool.session.view.url).toBeUndefined();
    expect(await capture(1)).toMatchObject({ url: pool.server.address() });
  });

  it('takes no other button for that of the search', async () => {
    await capture(1);
    await Promise.all([capture(2), click('[name="q"]')]);
    const submitted = capture(3);
    // The button is added while step 3 is already waited for, and the search field already holds
    // its text. A click on it must leave the capture waiting, so that the Enter that follows is
    // what settles it.
    await act(`document.querySelector('[name="q"]').value = 'Slow Signal';
      document.querySelector('main').insertAdjacentHTML('beforeend', '<div><div><div><button class="all">Accept</button></div></div></div>');
      document.querySelector('.all').click();`);
    await search('Slow Signal');
    expect(await submitted).toMatchObject({ submitStrategy: 'enter-key', capturedQuery: 'Slow Signal' });
  });

  it('leaves alone who signs in meanwhile, and takes no password for the text of the search', async () => {
    await capture(1);
    const clicked = capture(2);
    // Only the content of main is replaced, and the search field stays usable. The button has the
    // type "button", so a click on it runs its handler without submitting the form.
    await act(`document.querySelector('main').innerHTML = '<form><input name="user" value="Kim">'
        + '<input type="password" value="Turntables!1210"><input type="hidden" name="token" value="s3cr3t">'
        + '<button type="button" onclick="this.textContent = \\'Welcome\\'">Log in</button></form>';
      document.querySelector('main button').click();`);
    // The changed label shows that the click reached the page's own handler although a capture was
    // listening.
    expect(await pool.session.view.glance("document.querySelector('main button').textContent")).toBe('Welcome');
    await click('[name="q"]');
    expect((await clicked).target?.attrs).toMatchObject({ name: 'q' });
    const submitted = capture(3);
    // The key bubbles up from the password field just as it would from the search field, so only
    // its origin tells the two apart.
    await act(
      "document.querySelector('[type=password]').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));",
    );
    await search('Slow Signal');
    const step = await submitted;
    expect(step.capturedQuery).toBe('Slow Signal');
    // The whole step is looked through as text, because a value of a neighbouring field could also
    // sit deep in its nested parts.
    expect(JSON.stringify(step)).not.toMatch(/Turntables|s3cr3t/);
  });

  it('leaves alone who shows that they are human, and searches again after that', async () => {
    await capture(1);
    await Promise.all([capture(2), click('[name="q"]')]);
    const submitted = capture(3);
    // Has to be set before the search, whose answer is then the captcha page. The capture of step
    // 3 must outlast that page and end with the second query, not with 'Night Line'.
    pool.server.trouble = 'captcha';
    await search('Night Line');
    await expect.poll(() => pool.session.view.glance('document.title')).toBe('Just a moment…');
    await click('button');
    await expect.poll(() => pool.session.view.glance('document.title')).toBe('Spin Vault');
    await search('Slow Signal');
    expect(await submitted).toMatchObject({ capturedQuery: 'Slow Signal', pageTitle: 'Spin Vault' });

    const result = capture(4);
    // A click on the search field is no choice of a result, so step 4 has to go on waiting until
    // the title of a track is clicked.
    await click('[name="q"]');
    await expect.poll(() => pool.session.view.glance("document.querySelectorAll('.track').length")).toBe(2);
    await click('.track .title');
    expect((await result).target?.attrs).toMatchObject({ class: 'title' });
  });

  it('goes on where it was after one step was done again, also from the downloads', async () => {
    await recordSearch();
    await Promise.all([capture(4), click('.track .title')]);
    // Nothing is waited for, so only step 2 goes, while 1, 3 and 4 stay. That makes 2 the expected
    // step and closes the variant loop. Once 2 is captured again, the loop is open at once.
    expect(await recorder.redoStep(id, 2)).toEqual({ cancelledInFlightStep: null });
    await expect(recorder.captureVariant(id, { tag: '' })).rejects.toThrow('Variant-tagging loop is not active');
    await Promise.all([capture(2), click('[name="q"]')]);
    await Promise.all([recorder.captureVariant(id, { tag: '' }), click('.track a.download')]);
  });

  it('drops what follows a step that is done again while a later one is waited for', async () => {
    await recordSearch();
    const result = capture(4);
    // Without any code, act only waits for the hook, so step 4 is really being waited for in the
    // page before it is called off.
    await act('');
    // Step 4 was being waited for, so step 3 is dropped along with step 2. That is why a capture
    // of step 3 is refused below.
    expect(await recorder.redoStep(id, 2)).toEqual({ cancelledInFlightStep: 4 });
    expect(await result).toMatchObject({ stepIndex: 4, cancelled: true });
    await expect(capture(3)).rejects.toThrow('Step 3 captured out of order; expected step 2.');
  });

  it('lets the user skip a step that is waited for', async () => {
    await recordSearch();
    const result = capture(4);
    await act('');
    const skipped = await recorder.recordSkip(id, 4, 'click-result');
    expect(skipped).toMatchObject({ stepIndex: 4, skipped: true });
    // The waiting capture and the skip answer with the same record, instead of one that says
    // cancelled.
    expect(await result).toEqual(skipped);
    expect(await pool.session.view.glance('Boolean(globalThis.__harbenlowRecorder.__cancelStep)')).toBe(false);
  });

  it('finds out where the page keeps the address of a preview, and leaves its ways to play one as they were', async () => {
    await recordSearch();
    await recorder.recordSkip(id, 4, 'click-result');
    const { variantId } = (
      await Promise.all([recorder.captureVariant(id, { tag: '' }), click('.track a.download')])
    )[0];
    // The first call remembers the page's functions in a global, and later calls compare them by
    // identity. The page must not load anew in between: the global would be gone, and the
    // comparison would hold for whatever is there.
    const LOOK = `(() => {
      const { set } = Object.getOwnPropertyDescriptor(HTMLMediaElement.prototype, 'src');
      const now = [set, fetch, HTMLMediaElement.prototype.play, XMLHttpRequest.prototype.open];
      globalThis.before ??= now;
      return now.every((way, index) => way === before[index]);
    })()`;
    await pool.session.view.glance(LOOK);
    // The click first fetches something that is no preview, and then sets the source of an audio
    // element that is not in the document. The class 7up begins with a digit and would not be
    // valid in a selector without escaping, so the hint has to do without it.
    await pool.session.view.glance(`document.querySelector('.track').insertAdjacentHTML('beforeend',
      '<button class="play 7up" data-clip="/clips/77.mp3" onclick="fetch(\\'/info.json\\'); new Audio().src = this.dataset.clip">▶</button>')`);
    const [{ step }] = await Promise.all([
      recorder.captureVariant(id, { tag: '', linkedVariantId: variantId }),
      click('.play'),
    ]);
    expect(step).toMatchObject({
      capturedPreviewUrl: '/clips/77.mp3',
      previewUrlAttribute: 'data-clip',
      previewSelectorHint: 'button.play',
    });
    expect(await pool.session.view.glance(LOOK)).toBe(true);
  });
});
