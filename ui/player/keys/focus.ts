/** What a press of Space works on. Markers leave Space to the player. */
const PRESSED_BY_SPACE =
  'button:not([data-marker-interactive]), summary, [role=button], [role=radio], [role=checkbox], [role=switch], [role=tab]';

export function isEditableElement(element: Element | null): boolean {
  // isContentEditable is also true inside an editable parent, which a selector on the element
  // itself would miss.
  return element !== null && (element.matches('input, textarea, select') || (element as HTMLElement).isContentEditable);
}

export function isPressedBySpace(element: Element | null): boolean {
  return element?.matches(PRESSED_BY_SPACE) ?? false;
}

/**
 * A menu or list counts only while the focus is inside it; a MUI modal counts wherever the focus
 * is, unless it is hidden.
 */
export function isMenuOrDialogOpen(): boolean {
  const isInside = document.activeElement?.closest('[role=menu], [role=dialog], [role=listbox]');
  return Boolean(isInside || document.querySelector('.MuiModal-root:not(.MuiModal-hidden, [aria-hidden=true])'));
}
