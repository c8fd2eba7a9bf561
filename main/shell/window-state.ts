/*
 * Creates the main window from the saved state and writes the state back when the window changes.
 * A state passes two checks: loadState() rejects files that are damaged or impossible on the
 * attached displays, and isUsable() rejects those whose display has changed or whose window would
 * be out of sight. What passes becomes creation options plus a mode that is applied afterwards.
 * From then on window events lead to a write, delayed for moves and resizes and immediate on
 * closing.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  type Display,
  desktopShell,
  type Rectangle,
  type ShellWindow,
  type WindowOptions,
} from '../../platform/desktop-shell';
import { logger } from '../logger';
import { type OwnPlace, ownPlaceOf } from './side-strip';
import { fitsDisplays, isDisplayChanged, isOnScreen, isWindowState, type WindowState } from './window-state-rules';

/**
 * Loaded states are stamped with this number whatever version they had. Raising it converts no
 * fields.
 */
const CURRENT_VERSION = 1;
const DEFAULT_SIZE = { width: 1200, height: 800 };
/** A burst of moves and resizes becomes one write, this long after the last. */
const SAVE_DELAY_MS = 500;

const GEOMETRY_EVENTS = ['resize', 'move', 'maximize', 'unmaximize', 'enter-full-screen', 'leave-full-screen'] as const;

/**
 * The options go into the creation of the window, while the state is applied to the finished
 * window.
 */
interface WindowConfiguration {
  options: WindowOptions;
  state: 'normal' | 'maximized' | 'full screen';
}

/** Gives the main window back the size and place that it had when it was last moved, resized or closed. */
export class WindowStateManager {
  readonly #file = join(desktopShell().process.userDataFolder, 'window-state.json');

  constructor() {
    logger.info(`Window state will be saved to: ${this.#file}`);
  }

  async createWindow(options: Partial<WindowOptions> = {}): Promise<ShellWindow> {
    const configuration = determineWindowConfiguration(this.loadState(), options);
    const window = await desktopShell().windows.create(configuration.options);
    if (configuration.state === 'maximized') await window.maximize();
    if (configuration.state === 'full screen') await window.setFullScreen(true);
    // Comes after maximising, so that events raised until then do not schedule a write.
    this.#saveOnChange(window);
    return window;
  }

  /** The saved state, unless it is missing, damaged or of no use on the displays attached now. */
  loadState(): WindowState | undefined {
    if (!existsSync(this.#file)) {
      logger.info('No saved window state found');
      return undefined;
    }
    // Text that breaks off makes JSON.parse throw, which ends in the defaults like a missing file
    // does.
    try {
      const state: unknown = JSON.parse(readFileSync(this.#file, 'utf8'));
      if (!isWindowState(state) || !fitsDisplays(state, desktopShell().displays.all())) {
        logger.warn('Invalid window state, using defaults');
        return undefined;
      }
      if (state.version !== CURRENT_VERSION) {
        logger.info(`Migrating window state from version ${state.version} to ${CURRENT_VERSION}`);
      }
      logger.info('Window state loaded successfully');
      return { ...state, version: CURRENT_VERSION };
    } catch (error) {
      logger.error('Failed to load window state:', error);
      return undefined;
    }
  }

  #saveOnChange(window: ShellWindow): void {
    // One timer for all the events of this window: each event cancels the write that the one
    // before it had planned.
    let pending: NodeJS.Timeout | undefined;
    for (const event of GEOMETRY_EVENTS) {
      window.on(event, () => {
        clearTimeout(pending);
        pending = setTimeout(() => this.#saveState(window, 'saved'), SAVE_DELAY_MS);
      });
    }
    // The process may end before a delayed write would run, so this one is made at once, while the
    // window can still be asked for its place.
    window.on('close', () => {
      clearTimeout(pending);
      this.#saveState(window, 'saved immediately');
    });
    // An event after "close" could have set the timer again.
    window.on('closed', () => clearTimeout(pending));
  }

  #saveState(window: ShellWindow, done: string): void {
    if (window.isDestroyed) return;
    // Called from timers and window events, where a full disk or a missing folder must not become
    // an uncaught error.
    try {
      const state = createWindowState(ownPlaceOf(window));
      writeFileSync(this.#file, JSON.stringify(state, null, 2));
      const { width, height, x, y, isMaximized, isFullScreen } = state;
      logger.info(
        `Window state ${done}: ${width}x${height} at (${x}, ${y}), maximized: ${isMaximized}, fullscreen: ${isFullScreen}`,
      );
    } catch (error) {
      logger.error('Failed to save window state:', error);
    }
  }
}

function createWindowState({ bounds, isMaximized, isFullScreen }: OwnPlace): WindowState {
  const display = displayOf(bounds);
  return {
    version: CURRENT_VERSION,
    width: bounds.width,
    height: bounds.height,
    x: bounds.x,
    y: bounds.y,
    isMaximized,
    isFullScreen,
    displayBounds: display.bounds,
    displayId: display.id,
    displayScaleFactor: display.scaleFactor,
  };
}

/**
 * Goes by the window's centre: 1000x700 at (100, 80) asks for the display nearest to (600, 430).
 */
function displayOf({ x, y, width, height }: Rectangle): Display {
  return desktopShell().displays.nearest({ x: x + width / 2, y: y + height / 2 });
}

function determineWindowConfiguration(
  state: WindowState | undefined,
  options: Partial<WindowOptions>,
): WindowConfiguration {
  // The order matters: default size and background win over the caller's options, and a saved
  // place below wins over both.
  const base = { ...options, ...DEFAULT_SIZE, backgroundColor: '#121212' };
  if (!state || !isUsable(state)) return { options: base, state: 'maximized' };
  // Full screen goes before maximised, and the saved size is dropped: the window is created with
  // the default one.
  if (state.isFullScreen) return { options: base, state: 'full screen' };
  const { x, y, width, height, isMaximized } = state;
  return { options: { ...base, x, y, width, height }, state: isMaximized ? 'maximized' : 'normal' };
}

function isUsable(state: WindowState): boolean {
  const { displays } = desktopShell();
  const primary = displays.primary();
  if (isDisplayChanged(state, primary)) {
    logger.info(`Display configuration changed from ${state.displayId} to ${primary.id}`);
    return false;
  }
  // Stricter than the check on loading. On a single display of 1920 px, x 2000 passes there, since
  // 100 px beyond the edge are allowed, but here x may be 1870 at most.
  if (!isOnScreen(state, displays.all())) {
    logger.info('Saved window position is outside all display work areas');
    return false;
  }
  return true;
}
