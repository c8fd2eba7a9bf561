interface ElementRecord {
  tag: string;
  childCount: number;
  children?: ElementRecord[];
  [field: string]: unknown;
}

/**
 * Describes the first element that the selector finds, with its children down to a depth. It runs in the page, as text:
 * it may use nothing from outside itself.
 */
export function describeElement(selector: string, maxDepth: number): ElementRecord | null {
  const MAX_CHILDREN = 50;
  const MAX_TEXT = 200;

  const describe = (element: Element, depth: number): ElementRecord => {
    const { disabled, checked } = element as HTMLInputElement;
    const children = depth < maxDepth ? [...element.children].slice(0, MAX_CHILDREN) : [];
    const fields = {
      tag: element.tagName.toLowerCase(),
      role: element.getAttribute('role'),
      ariaLabel: element.getAttribute('aria-label'),
      ariaExpanded: element.getAttribute('aria-expanded'),
      ariaSelected: element.getAttribute('aria-selected'),
      id: element.id,
      className: typeof element.className === 'string' && element.className.slice(0, MAX_TEXT),
      disabled: disabled === true,
      checked: checked === true,
      textContent: element.children.length === 0 && element.textContent?.trim().slice(0, MAX_TEXT),
      children: children.length > 0 && children.map((child) => describe(child, depth + 1)),
    };
    const given = Object.entries(fields).filter(([, value]) => value);
    return { ...Object.fromEntries(given), tag: fields.tag, childCount: element.children.length };
  };

  const root = document.querySelector(selector);
  return root && describe(root, 0);
}
