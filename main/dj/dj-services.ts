import type { Feature } from '../feature';
import { DjAppDetector } from './detection/dj-app-detector';

/** What ties the library to the DJ programs: their libraries are read into ours, and edits are carried back. */
export class DjServices implements Feature {
  readonly name = 'DJ';

  readonly detector = new DjAppDetector();

  setupHandlers(): void {}
}
