/*
 * Shows desktop notices through a window's page and runs their click handlers on this side,
 * matching a click to its notice by number.
 */
import { inBackground } from './background';
import type { PageWorld } from './page-world';

interface Notice {
  title: string;
  body: string;
  onClick?: () => void;
}

/** Notices on the user's desktop, shown through the window's page. */
export class Notices {
  readonly #onClick: (Notice['onClick'] | undefined)[] = [];

  show({ title, body, onClick }: Notice, page: PageWorld | undefined): void {
    if (!page) throw new Error('No window is open that could show a notice.');
    // A notice without a handler takes a place too, which keeps ids and indexes equal.
    const id = this.#onClick.push(onClick) - 1;
    inBackground(page.call('notify', id, { title, body }));
  }

  click(id: number): void {
    this.#onClick[id]?.();
  }
}
