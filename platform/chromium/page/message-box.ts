/*
 * Shows a message as a modal dialog and resolves with the index of the button pressed, or with
 * cancelButton when Escape closes it.
 */
import { element, openDialog } from './elements';
import type { DrawnMessage } from './protocol';
import { say } from './say';

export function showMessage({ title, message, detail, ...box }: DrawnMessage): Promise<number> {
  return new Promise((resolve) => {
    const buttons = box.buttons.map((label, index) => {
      const button = element(
        'button',
        { type: 'button', className: index === box.defaultButton ? 'main' : '' },
        say(label),
      );
      button.addEventListener('click', () => answer(index));
      return button;
    });
    const dialog = openDialog(
      say(title),
      () => resolve(box.cancelButton),
      element('p', { role: box.type === 'error' ? 'alert' : 'note' }, say(message)),
      detail ? element('p', { className: 'detail' }, detail) : undefined,
      element('div', { className: 'row end' }, ...buttons),
    );
    dialog.style.width = 'min(460px, calc(100vw - 32px))';
    // showModal has already picked a focus of its own, so this has to follow it.
    buttons[box.defaultButton]?.focus();

    // remove() fires no close event, so the cancel answer stays out of the way.
    function answer(index: number): void {
      dialog.remove();
      resolve(index);
    }
  });
}
