/** Types a word into the first field that looks like a search, and sends it off. Yields whether there was one. */
export function buildSeedSearchScript(term: string): string {
  return `(() => {
  try {
    const kinds = ['[type="search" i]', '[role="searchbox" i]', '[name*="search" i]', '[placeholder*="search" i]',
      '[name="q"]', '[name="keywords"]', '[aria-label*="search" i]'];
    const input = kinds.map((kind) => document.querySelector('input' + kind)).find((field) => field?.offsetParent);
    if (!input) return false;
    const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value');
    set.call(input, ${JSON.stringify(term)});
    for (const name of ['input', 'change']) input.dispatchEvent(new Event(name, { bubbles: true }));
    input.form?.requestSubmit();
    const enter = { key: 'Enter', code: 'Enter', keyCode: 13, which: 13, bubbles: true };
    for (const name of ['keydown', 'keypress', 'keyup']) input.dispatchEvent(new KeyboardEvent(name, enter));
    return true;
  } catch {
    return false;
  }
})()`;
}

/** Yields the size of the biggest group of like elements in which the word stands. 0 when there is no such list. */
export function buildResultsSettleScript(term: string): string {
  return `(() => {
  try {
    const term = ${JSON.stringify(term)}.toLowerCase();
    const groups = new Map();
    for (const element of document.querySelectorAll('table tbody tr, [role="row"], li, [class]')) {
      const [name = ''] = (element.getAttribute('class') ?? '').split(' ');
      const key = [element.parentElement?.tagName, element.tagName, name].join(':');
      if (!groups.has(key)) groups.set(key, []);
      groups.get(key).push(element);
    }
    const isAbout = (element) => element.textContent.toLowerCase().includes(term);
    const lists = [...groups.values()].filter((group) => group.length >= 3 && group.some(isAbout));
    return Math.max(0, ...lists.map((group) => group.length));
  } catch {
    return 0;
  }
})()`;
}
