/*
 * Builds the scripts that wait in a record pool's page for one thing that the user does: a click,
 * a search sent off or a clip played. Each builder writes only the listening part as text and
 * hands it to `buildObserver`, which sets it behind the shared helpers in a promise. Names such as
 * `settle`, `observed`, `listen` and `attempt` come from there. The first `settle` ends the wait
 * and takes the listeners off again. Null means that the time ran out, the wait was called off or
 * there was no element to describe.
 */
import { buildObserver } from './page-library';

/** A download control, or something inside one. */
const IS_CAPTURE_TARGET = `
  const isCaptureTarget = (element) => attempt(() => [element, ...ancestorsOf(element)].some((at) => {
    if (at === document.body || at === document.documentElement) return false;
    const words = ['class', 'id', 'aria-label', 'data-action', 'href'].map((name) => at.getAttribute(name) ?? '').join(' ');
    return at.matches('a, button, [download], [role="button"], [role="link"]') || /download|preview/i.test(words);
  }), false);`;

/**
 * `takeClicks` leaves clicks on a sign-in to the page, and by default also those for a new search.
 * For 'click-search' the second function switches that latter exception off, since the search
 * field or its button is the very thing awaited. For 'tag-download' a click elsewhere is still
 * kept from the page but does not settle, so the wait goes on until a download control is hit.
 */
const CLICKS = {
  'click-search': 'takeClicks((target) => settle(observed(target)), () => false);',
  'click-result': 'takeClicks((target) => settle(observed(target)));',
  'tag-download': 'takeClicks((target) => isCaptureTarget(target) && settle(observed(target)));',
};
/**
 * Follows the keys above, so a new entry there is accepted by the builder below without another
 * change.
 */
export type AwaitedClick = keyof typeof CLICKS;

/** Takes the next click away from the page. Yields an `ObservedElement`. */
export function buildObservedClickScript(timeoutMs: number, awaited: AwaitedClick): string {
  // The text of the click handler comes last, because it calls `isCaptureTarget` as well as the
  // helpers.
  return buildObserver(timeoutMs, `${IS_CAPTURE_TARGET}\n  ${CLICKS[awaited]}`);
}

/** Watches how the user sends off a search, and lets the page do it. Other buttons, as for cookies, are none for that. */
export function buildSubmitObserveScript(timeoutMs: number): string {
  // The first event to settle removes the other listeners, which decides the strategy. Enter in a
  // field is seen as a key before the form is submitted, and a click on its button likewise comes
  // before the submit. 'submit-form' is left for submits that neither of them reported. The typed
  // text is sought in the target, then its form, the nearest ancestors and at last the whole
  // document. In each a filled search field wins over other filled fields, and passwords are
  // passed over.
  return buildObserver(
    timeoutMs,
    `const filled = (scope) => {
    const fields = [...(scope?.querySelectorAll(FIELDS) ?? [])].filter((field) => field.value.trim() && !field.matches(PASSWORD));
    return (fields.find(({ type }) => type === 'search') ?? fields[0])?.value ?? '';
  };
  const typedQuery = (target) => {
    const own = target.matches('input:not([type="submit" i], [type="button" i], [type="image" i]), textarea') ? target.value : '';
    if (own.trim()) return own;
    const scopes = [target.closest('form'), target, ...ancestorsOf(target).slice(0, 3), document];
    return scopes.map(filled).find(Boolean) ?? '';
  };
  const isForSearch = (target) =>
    [target.closest('form'), ...ancestorsOf(target).slice(0, 3)].some(filled) || /search/i.test(target.outerHTML);
  const see = (strategy, target) => {
    if (isSigningIn(target)) return;
    const seen = observed(target);
    settle(seen && { ...seen, strategy, typedQuery: attempt(() => typedQuery(target), '') });
  };
  listen('keydown', ({ key, target }) => {
    // On a button, the key is a click.
    if (key === 'Enter' && !target.closest?.('button, a, [role="button"]')) see('enter-key', target);
  });
  listen('submit', ({ target }) => see('submit-form', target));
  listen('click', ({ target }) => {
    const button = target.closest?.('button, input[type="submit" i], [role="button"]');
    if (button && button !== document.body && attempt(() => isForSearch(button), true)) see('click-button', button);
  });`,
  );
}

/** Where the page keeps the address of a clip: the attribute that holds it, or the most of it. */
const REVERSE_MAP = String.raw`
  const scoreOf = (value, url, base) => {
    if (value === url) return 3;
    if (value.includes(url)) return 2;
    return base && value.length >= 6 && url.includes(value) ? 1 : 0;
  };
  const stableSelectorOf = (element) => {
    const tag = element.tagName.toLowerCase();
    const classes = [...element.classList].filter((name) => !/^\d/.test(name) && name.length < 40);
    if (classes.length > 0) return [tag, ...classes].join('.');
    return element.id && !/\d{3}/.test(element.id) ? tag + '#' + element.id : tag;
  };
  const findIn = (root, url) => {
    const base = attempt(() => new URL(url, location.href).pathname.split('/').at(-1), url);
    let best = { score: 0, length: 0 };
    for (const element of root?.querySelectorAll('*') ?? []) {
      for (const { name, value } of element.attributes) {
        const score = scoreOf(value, url, base);
        if (score > best.score || (score > 0 && score === best.score && value.length > best.length))
          best = { score, length: value.length, name, element };
        if (score === 3) return best;
      }
    }
    return best;
  };
  const mapBack = (url, clicked) => {
    const around = clicked ? [clicked, ...ancestorsOf(clicked)].slice(0, 7) : [];
    const row = around.find((at) => at.matches('tr, li, [class*="row" i], [class*="track" i], [class*="result" i], [class*="item" i]'));
    const found = [row ?? around.at(-1), document].map((root) => findIn(root, url)).find(({ score }) => score > 0);
    return found ? { previewUrlAttribute: found.name, previewSelectorHint: stableSelectorOf(found.element) } : {};
  };`;

/** Waits until the page plays or fetches a clip. The four ways to do so go on working, and are put back as they were. */
export function buildPreviewObserveScript(timeoutMs: number): string {
  // Setting `src` or calling `play` reports whatever address there is, but `fetch` and `open` only
  // one that ends like a sound file: "/a/clip.mp3?x=1" counts, "/api/tracks" does not. Reporting
  // sits in `attempt`, so the page's own call goes on if it fails. The check of `__cancelStep`
  // matters when the page still holds a wrapper after the wait: it then reports nothing. `mapBack`
  // searches the clicked row before the document, and an attribute "song01.mp3" matches a full
  // address that contains it. `String.raw` keeps the backslashes of the patterns.
  return buildObserver(
    timeoutMs,
    String.raw`${REVERSE_MAP}
  let clicked;
  listen('click', ({ target }) => { clicked = target; });
  const report = (address) => {
    const url = String(address ?? '');
    if (!url || !recorder.__cancelStep) return;
    const previewInitiatorStack = String(new Error().stack ?? '').slice(0, 4000);
    settle({
      ...(observed(clicked) ?? { target: null, parents: [], siblings: [] }),
      capturedPreviewUrl: url,
      ...attempt(() => mapBack(url, clicked), {}),
      previewInitiatorStack,
    });
  };
  const reportSound = (address) => {
    if (/\.(mp3|m4a|aac|ogg|oga|wav|flac|opus)(\?|#|$)/i.test(address)) report(address);
  };
  const wrap = (owner, name, change) => attempt(() => {
    const before = Object.getOwnPropertyDescriptor(owner, name);
    Object.defineProperty(owner, name, { ...before, ...change(before) });
    const ours = Object.getOwnPropertyDescriptor(owner, name);
    cleanUps.push(() => {
      // What the page has put in its place meanwhile is the page's.
      const { value, set } = Object.getOwnPropertyDescriptor(owner, name);
      if (value === ours.value && set === ours.set) Object.defineProperty(owner, name, before);
    });
  });
  const tellFirst = (tell) => ({ value: work }) => ({
    value(...values) {
      attempt(() => tell(this, values));
      return work.apply(this, values);
    },
  });
  const { prototype: media } = HTMLMediaElement;
  wrap(media, 'src', ({ set }) => ({
    set(address) {
      attempt(() => report(address));
      set.call(this, address);
    },
  }));
  wrap(media, 'play', tellFirst((element) => report(element.currentSrc || element.src)));
  wrap(globalThis, 'fetch', tellFirst((_page, [request]) => reportSound(request?.url ?? String(request))));
  wrap(XMLHttpRequest.prototype, 'open', tellFirst((_request, [, address]) => reportSound(String(address))));`,
  );
}
