import type { TypedCredentials } from './login-posts';
import { HAS_PASSWORD_FIELD } from './page-signs';

/** The address of the first link that looks like the way to the sign-in form. */
export const LOGIN_LINK = String.raw`[...document.querySelectorAll('a[href]')].find((link) =>
  /\b(log\s?in|sign\s?in)\b/i.test(link.textContent) || /login|sign-?in/i.test(link.getAttribute('href')))?.href`;

/** The outcomes after which a site has got the name and the password. */
export const SENT = ['clicked-submit', 'form-submit', 'enter-dispatched'];

/**
 * Fills the sign-in form and sends it, as a user would. Pages that keep their fields' values elsewhere hear of each change.
 * The page may have changed a moment ago, so the script looks itself where it is.
 */
export function buildFillScript({ username, password }: TypedCredentials, origin: string): string {
  return `(() => {
    if (location.origin !== ${JSON.stringify(origin)}) return 'other-page';
    if (!(${HAS_PASSWORD_FIELD})) return 'no-password-field';
    try {
      const password = [...document.querySelectorAll('input[type="password"]')].find((field) => field.offsetParent);
      const scope = password.form ?? document;
      const kinds = ['[type="email"]', '[name*="user" i]', '[name*="email" i]', '[type="text"]', ':not([type])'];
      const username = kinds.map((kind) => scope.querySelector('input' + kind)).find(Boolean);
      if (!username) return 'no-username-field';
      const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set;
      for (const [field, value] of [[username, ${JSON.stringify(username)}], [password, ${JSON.stringify(password)}]]) {
        setValue.call(field, value);
        for (const name of ['input', 'change']) field.dispatchEvent(new Event(name, { bubbles: true }));
      }
      const button = scope.querySelector('button[type="submit"], input[type="submit"], form button:not([type])');
      if (button) {
        button.click();
        return 'clicked-submit';
      }
      const key = { key: 'Enter', code: 'Enter', keyCode: 13, which: 13, bubbles: true };
      password.dispatchEvent(new KeyboardEvent('keydown', key));
      if (!password.form) return 'enter-dispatched';
      password.form.requestSubmit();
      return 'form-submit';
    } catch {
      return 'fill-error';
    }
  })()`;
}
