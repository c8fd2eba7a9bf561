import type { Page } from 'puppeteer-core';
import { untilUncovered } from './application';

/** What a user does on the page, and waits for there. A test whose application starts anew has another page then. */
export const userOf = (page: () => Page) => ({
  async open(path: string): Promise<void> {
    await page().goto(new URL(path, page().url()).href);
    await untilUncovered(page());
  },
  /** A button by its name as it is read: most show each word with a capital. */
  press: (name: string) => page().locator(`::-p-aria([name="${name}"][role="button"])`).click(),
  /** A button by a part of its text. */
  pressText: (text: string) => page().locator(`::-p-xpath(//button[contains(., '${text}')])`).click(),
  reads: (text: string) => page().locator(`::-p-text(${text})`).wait(),
  inRow: (text: string, what: string) => page().locator(`::-p-xpath(//tbody/tr[contains(., "${text}")]//${what})`),
});
