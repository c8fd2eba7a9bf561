/**
 * What the scripts below use in a record pool's page. They are texts, with every value as JSON: the bundler would rename
 * what a function calls. A read that fails, as in pages that give their elements other meanings, yields nothing.
 */
const SERIALIZER = `
  const attempt = (read, otherwise) => {
    try { return read(); } catch { return otherwise; }
  };
  const cssPathOf = (element) => {
    const steps = [];
    for (let at = element; at && at !== document.body && at.parentElement; at = at.parentElement) {
      const place = [...at.parentElement.children].filter(({ tagName }) => tagName === at.tagName).indexOf(at);
      steps.unshift(at.tagName.toLowerCase() + ':nth-of-type(' + (place + 1) + ')');
    }
    return 'body > ' + steps.join(' > ');
  };
  const serializeElement = (element) => {
    if (!element?.tagName) return null;
    const html = attempt(() => String(element.outerHTML), '');
    return {
      tagName: String(element.tagName).toLowerCase(),
      attrs: attempt(() => Object.fromEntries([...element.attributes].map(({ name, value }) => [name, value])), {}),
      textContent: attempt(() => element.textContent.slice(0, 200), ''),
      outerHTML: html.slice(0, 50000),
      cssPath: attempt(() => cssPathOf(element), ''),
      boundingRect: attempt(() => {
        const { x, y, width, height } = element.getBoundingClientRect();
        return { x, y, width, height };
      }, { x: 0, y: 0, width: 0, height: 0 }),
      truncated: html.length > 50000,
    };
  };
  const ancestorsOf = (element) => {
    const ancestors = [];
    for (let at = element?.parentElement; at && at !== document.body && at !== document.documentElement; at = at.parentElement)
      ancestors.push(at);
    return ancestors;
  };
  const serializeContext = (target) => ({
    parents: ancestorsOf(target).slice(0, 3).map(serializeElement),
    siblings: [...(target?.parentElement?.children ?? [])].filter((other) => other !== target).slice(0, 5).map(serializeElement),
  });
  const observed = (target) => {
    const element = serializeElement(target);
    return element && { target: element, ...serializeContext(target) };
  };`;

/**
 * Whoever signs in while something else is waited for, or shows that they are human, does that undisturbed. Nothing that
 * they type is ever read.
 */
const SIGN_IN_FINDER = `
  const PASSWORD = ['type="password"', 'autocomplete*="password"', 'placeholder*="password"', 'name="pass"',
    ...['passw', 'pwd'].flatMap((word) => ['name', 'id'].map((name) => name + '*="' + word + '"'))]
    .map((mark) => 'input[' + mark + ' i]').join();
  const CHECK = ['cf-turnstile', 'g-recaptcha', 'h-captcha']
    .map((name) => 'div.' + name + '[data-sitekey]:not([data-size="invisible"])').join();
  const isSigningIn = (element) => attempt(() => {
    if (element.matches(PASSWORD)) return true;
    const form = element.closest('form');
    // Some sites ask for the name alone first.
    const marks = [PASSWORD, CHECK, ...(form ? ['[autocomplete~="username" i]'] : [])].join();
    const scopes = form ? [form] : ancestorsOf(element).slice(0, 4);
    const fields = scopes.flatMap((scope) => [...scope.querySelectorAll(marks)]);
    return fields.some((field) => field.checkVisibility({ visibilityProperty: true }));
  }, false);`;

/** A new search can be needed before the awaited click, as after a sign-in. */
const SEARCH_FINDER = `
  const FIELDS = 'input[type="search" i], input[type="text" i], input:not([type]), textarea';
  const isSearching = (element) => attempt(() => {
    const { activeElement } = document;
    // The Enter key in a field clicks the button of its form.
    return element.matches(FIELDS) || (element.form && element.form === activeElement.form && activeElement.matches(FIELDS));
  }, false);`;

/** Finds the versions that stand in the clicked element's row. */
export const VARIANT_CELL_FINDER = String.raw`
  const CELLS = 'a, button, [role="button"], [data-download]';
  const isRow = (element) =>
    element.matches('tr, [data-track-id]') || /(^|\s)(row|track-row|result-row|item)(\s|$)/i.test(element.getAttribute('class') ?? '');
  const findVariantCells = (target) => attempt(() => {
    const ancestors = ancestorsOf(target).slice(0, 8);
    const row = ancestors.find((at) => isRow(at) || at.querySelectorAll(CELLS).length >= 3) ?? ancestors.at(-1);
    const elements = [...(row?.querySelectorAll(CELLS) ?? [])].filter((element) => {
      const text = textOf(element);
      if (!text && !element.hasAttribute('data-download')) return false;
      return !/^(play|preview|share|info|i)$/i.test(text) && text.length <= 40;
    }).slice(0, 32);
    return {
      cells: elements.map((element, cellIndex) => ({ cellIndex, cellText: textOf(element) })),
      clickedCellIndex: elements.findIndex((element) => element.contains(target)),
    };
  }, { cells: [], clickedCellIndex: -1 });
  const textOf = (element) => element.textContent.replace(/\s+/g, ' ').trim();`;

/** Through which a script that waits for the user is told to stop. */
const RECORDER = 'globalThis.__harbenlowRecorder';

/**
 * Waits in the page for something that the user does. The body listens, and calls `settle` with what it saw. Nothing is
 * answered when the time is over or the wait is called off. Then all is as before: `cleanUps` sees to it.
 */
export function buildObserver(timeoutMs: number, body: string): string {
  return `new Promise((resolve) => {
  ${SERIALIZER}
  ${SIGN_IN_FINDER}
  ${SEARCH_FINDER}
  const recorder = (${RECORDER} ??= {});
  const cleanUps = [];
  const putBack = () => {
    for (const cleanUp of cleanUps.splice(0).reverse()) attempt(cleanUp);
    if (recorder.__cancelStep === cancel) delete recorder.__cancelStep;
  };
  const settle = (answer) => {
    putBack();
    resolve(answer);
  };
  const cancel = () => settle(null);
  const listen = (name, listener) => {
    document.addEventListener(name, listener, true);
    cleanUps.push(() => document.removeEventListener(name, listener, true));
  };
  const takeClicks = (take, isLeftAlone = isSearching) => listen('click', (event) => {
    if (isSigningIn(event.target) || isLeftAlone(event.target)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    take(event.target);
  });
  recorder.__cancelStep?.();
  recorder.__cancelStep = cancel;
  // The browser keeps the page for a user who comes back.
  addEventListener('pagehide', putBack);
  cleanUps.push(() => removeEventListener('pagehide', putBack));
  const timer = setTimeout(cancel, ${Math.max(0, timeoutMs)});
  cleanUps.push(() => clearTimeout(timer));
  ${body}
})`;
}

export const recorderCancelScript = `${RECORDER}?.__cancelStep?.()`;
