import { readFileSync, writeFileSync } from 'node:fs';
import type { CDPSession, Protocol } from 'puppeteer-core';
import type { Display, Point, Rectangle, ShellDisplays } from '../desktop-shell';
import { nearestDisplay } from '../nearest-display';

/** Stands in until the first window of a user's first start has told what is there. */
const UNKNOWN_DISPLAY: Display = {
  id: 0,
  bounds: { x: 0, y: 0, width: 1920, height: 1080 },
  workArea: { x: 0, y: 0, width: 1920, height: 1040 },
  scaleFactor: 1,
};

/**
 * The displays as the engine sees them. It has to run for that, but the place of the first window is chosen before:
 * until then the displays of the last run stand.
 */
export class ChromiumDisplays implements ShellDisplays {
  #displays: Display[] | undefined;
  readonly #file: () => string;

  constructor(file: () => string) {
    this.#file = file;
  }

  all(): Display[] {
    this.#displays ??= this.#fromLastRun();
    return this.#displays;
  }

  primary(): Display {
    return this.all()[0] ?? UNKNOWN_DISPLAY;
  }

  nearest(point: Point): Display {
    return nearestDisplay(this.all(), point) ?? UNKNOWN_DISPLAY;
  }

  /** The corner of a window that stands in the middle of the primary display. */
  centre({ width, height }: { width: number; height: number }): Point {
    const { workArea } = this.primary();
    return {
      x: workArea.x + Math.max(0, Math.round((workArea.width - width) / 2)),
      y: workArea.y + Math.max(0, Math.round((workArea.height - height) / 2)),
    };
  }

  isInSight({ x, y, width, height }: Rectangle): boolean {
    return this.all().some(
      ({ workArea: area }) =>
        x + width > area.x && x < area.x + area.width && y + height > area.y && y < area.y + area.height,
    );
  }

  async refresh(page: CDPSession): Promise<void> {
    // Older browsers, such as the last one for macOS 11, do not tell. Then those of the last run stand.
    const answer = await page.send('Emulation.getScreenInfos').catch(() => undefined);
    if (!answer) return;
    const { screenInfos } = answer;
    const displays = screenInfos.sort((one, other) => Number(other.isPrimary) - Number(one.isPrimary)).map(toDisplay);
    const hasChanged = JSON.stringify(displays) !== JSON.stringify(this.#displays);
    this.#displays = displays;
    if (hasChanged) this.#keepForNextRun();
  }

  #keepForNextRun(): void {
    try {
      writeFileSync(this.#file(), JSON.stringify(this.#displays));
    } catch {
      // On a full drive, the next run begins with what an earlier one has kept, if anything.
    }
  }

  #fromLastRun(): Display[] {
    try {
      const displays = JSON.parse(readFileSync(this.#file(), 'utf8')) as Display[];
      if (displays[0]?.workArea && displays.every(({ bounds, workArea }) => bounds && workArea)) return displays;
    } catch {
      // There is none yet, or it is damaged.
    }
    return [UNKNOWN_DISPLAY];
  }
}

function toDisplay(info: Protocol.Emulation.ScreenInfo): Display {
  return {
    id: Number(info.id),
    bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
    workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
    scaleFactor: info.devicePixelRatio,
  };
}
