/**
 * Builds DOM elements and modal dialogs for what the shell draws over the page, and holds the look
 * they share. openDialog uses element to put a style sheet, a heading and the caller's children
 * into one dialog, then shows it. The style sheet sits inside the dialog and goes away with it.
 * COLOURS needs a --font property, so takePageFont has to run on the root element that uses it.
 */
type Child = Node | string | undefined;

/** Makes an element: its properties, then what it holds. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<Omit<HTMLElementTagNameMap[Tag], 'style'>> & { role?: string } = {},
  ...children: Child[]
): HTMLElementTagNameMap[Tag] {
  // These are DOM properties rather than attributes, hence className. They are set before the
  // children go in, so a textContent given here does not wipe them out.
  const made = Object.assign(document.createElement(tag), properties);
  // append would turn undefined into the text "undefined". An empty string passes.
  made.append(...children.filter((child) => child !== undefined));
  return made;
}

/** A modal dialog over the page. Whoever opened it removes it; Escape does so, too, and counts as giving up. */
export function openDialog(title: string, onGiveUp: () => void, ...children: Child[]): HTMLDialogElement {
  const dialog = element(
    'dialog',
    { className: 'shell-dialog', ariaLabel: title },
    element('style', { textContent: STYLE }),
    element('h2', {}, title),
    ...children,
  );
  // Escape closes a modal dialog and so fires this event, while taking the element out of the
  // document does not. An owner that calls remove() therefore gets no onGiveUp.
  dialog.addEventListener('close', () => {
    dialog.remove();
    onGiveUp();
  });
  // Keys pressed in a dialog are none of the page's business.
  dialog.addEventListener('keydown', (event) => event.stopPropagation());
  takePageFont(dialog);
  // showModal throws for a dialog outside the document, so this comes first.
  document.documentElement.append(dialog);
  dialog.showModal();
  return dialog;
}

/**
 * Copies the body's computed font to an element that hangs beside the body and so cannot inherit
 * from it. The value is read once, at the call.
 */
export function takePageFont({ style }: HTMLElement): void {
  style.setProperty('--font', getComputedStyle(document.body).fontFamily);
}

/** The application's theme publishes its colours as properties of the page. Before it is there, the splash's hold. */
export const COLOURS = `
  --paper: var(--mui-palette-background-paper, #1e1e1e);
  --text: var(--mui-palette-text-primary, rgb(255 255 255 / 87%));
  --faint: var(--mui-palette-text-secondary, rgb(255 255 255 / 55%));
  --line: color-mix(in srgb, var(--text) 14%, transparent);
  --hover: color-mix(in srgb, var(--text) 7%, transparent);
  --accent: var(--mui-palette-primary-main, #1668dc);
  --on-accent: var(--mui-palette-primary-contrastText, #fff);
  font: 14px/1.57 var(--font), sans-serif;
  color: var(--text);
  background: var(--paper);
`;

/**
 * Flex layout applies only to [open], since a plain display would override the browser's rule that
 * hides a closed dialog. The dialog clips while its paragraphs scroll, so a long message leaves
 * the buttons in view. In a window 500px wide, the width comes to 468px. The rtl direction of
 * .here puts the ellipsis at the start, so the end of a long text stays visible.
 */
const STYLE = `
  .shell-dialog {
    ${COLOURS}
    box-sizing: border-box;
    width: min(620px, calc(100vw - 32px));
    max-height: calc(100vh - 32px);
    padding: 20px 24px;
    border: 1px solid var(--line);
    border-radius: 8px;
    box-shadow: 0 16px 48px rgb(0 0 0 / 40%);
    flex-direction: column;
    gap: 12px;
    margin: auto;
    overflow: hidden;
  }
  .shell-dialog[open] { display: flex; }
  .shell-dialog::backdrop { background: rgb(0 0 0 / 45%); }
  .shell-dialog * { box-sizing: border-box; font: inherit; color: inherit; }
  .shell-dialog h2 { margin: 0; font-size: 16px; font-weight: 600; }
  .shell-dialog p { margin: 0; white-space: pre-wrap; overflow-wrap: anywhere; overflow-y: auto; }
  .shell-dialog .detail, .shell-dialog .field > span { color: var(--faint); }
  .shell-dialog .row { display: flex; gap: 8px; align-items: center; }
  .shell-dialog .end { justify-content: flex-end; margin-top: 4px; }
  .shell-dialog button {
    padding: 5px 14px;
    border: 1px solid var(--line);
    border-radius: 4px;
    background: transparent;
    cursor: pointer;
  }
  .shell-dialog button:not(.main):hover:enabled { background: var(--hover); }
  .shell-dialog button:disabled { opacity: 0.4; cursor: default; }
  .shell-dialog button.main { border-color: transparent; background: var(--accent); color: var(--on-accent); }
  .shell-dialog button.main:hover { filter: brightness(1.12); }
  .shell-dialog :focus-visible { outline: 2px solid var(--accent); outline-offset: 1px; }
  .shell-dialog .field { display: flex; flex-direction: column; gap: 4px; }
  .shell-dialog input, .shell-dialog textarea {
    width: 100%;
    padding: 6px 10px;
    border: 1px solid var(--line);
    border-radius: 4px;
    background: transparent;
    resize: none;
  }
  .shell-dialog .browser { display: flex; min-height: 0; height: 300px; border: 1px solid var(--line); border-radius: 4px; }
  .shell-dialog ul { margin: 0; padding: 4px; list-style: none; overflow-y: auto; }
  .shell-dialog .places { flex: 0 0 160px; border-right: 1px solid var(--line); }
  .shell-dialog .folders { flex: 1; }
  .shell-dialog li { padding: 4px 10px; border-radius: 4px; cursor: default; user-select: none; overflow: hidden;
    text-overflow: ellipsis; white-space: nowrap; }
  .shell-dialog li:hover { background: var(--hover); }
  .shell-dialog li[aria-selected='true'] { background: var(--accent); color: var(--on-accent); }
  .shell-dialog .here { flex: 1; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; direction: rtl;
    text-align: left; color: var(--faint); }
  .shell-dialog [role='alert'] { color: var(--mui-palette-error-dark, #e66); }
  .shell-dialog:has(.browser) [role='alert'] { flex-shrink: 0; max-height: 5em; }
  .shell-dialog [role='alert']:empty { display: none; }
`;
