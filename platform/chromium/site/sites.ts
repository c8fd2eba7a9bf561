/*
 * Opens sites that all draw on one shared set of turns, so the limit on browsers running at once
 * holds across them together, not for each site.
 */
import type { ShellSites, Site, SiteOptions } from '../../shell-sites';
import { ChromiumSite, type SiteSurroundings } from './site';
import { Turns } from './turns';

export class ChromiumSites implements ShellSites {
  readonly #turns = new Turns();
  readonly #surroundings: Omit<SiteSurroundings, 'turns'>;

  constructor(surroundings: Omit<SiteSurroundings, 'turns'>) {
    this.#surroundings = surroundings;
  }

  open(options: SiteOptions): Site {
    return new ChromiumSite(options, { ...this.#surroundings, turns: this.#turns });
  }
}
