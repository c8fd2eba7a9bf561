import type { ShellWindow } from '../../platform/desktop-shell';
import type { LogCapture } from './log-capture';

export type CommandParams = Record<string, unknown>;

export interface BridgeSources {
  window: ShellWindow;
  log: LogCapture;
}

/** Answers a command with its data, or refuses it with a `CommandError`. */
export type Command = (params: CommandParams, sources: BridgeSources) => unknown;

export class CommandError extends Error {
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export const invalidParams = (message: string) => new CommandError('INVALID_PARAMS', message);

/** A whole number from 1 to the highest, or the standard one when none is given or it makes no sense. */
export function toLimit(value: unknown, standard: number, highest: number): number {
  const limit = Number(value ?? standard);
  return Number.isFinite(limit) && limit > 0 ? Math.min(Math.floor(limit), highest) : standard;
}
