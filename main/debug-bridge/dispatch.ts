/*
 * Finds the handler for a command and wraps its outcome in one form, so that the bridge can send
 * success and failure alike. The name is split into group and command, the window is checked where
 * the group needs it, and then the handler runs. What is thrown on the way becomes an answer with
 * a code instead of a rejection.
 */
import { messageOf } from '../../common/failures';
import { type BridgeSources, type Command, CommandError, type CommandParams } from './command';
import { databaseCommands } from './database-commands';
import { logCommands } from './log-commands';
import { pageCommands } from './page-commands';
import { requestCommands } from './request-commands';
import { stateCommands } from './state-commands';

export interface CommandResult {
  success: boolean;
  data?: unknown;
  error?: { code: string; message: string };
}

interface CommandGroup {
  /** As it stands in the answer to a command that the group does not have. */
  name: string;
  commands: Record<string, Command>;
  /**
   * Refuses the whole group once the window is destroyed; groups without it still answer then.
   */
  needsWindow?: true;
}

const groups: Partial<Record<string, CommandGroup>> = {
  database: { name: 'database', commands: databaseCommands },
  logs: { name: 'logs', commands: logCommands },
  state: { name: 'state', commands: stateCommands, needsWindow: true },
  ipc: { name: 'IPC', commands: requestCommands, needsWindow: true },
  visual: { name: 'DOM', commands: pageCommands, needsWindow: true },
};

/** Runs a command such as "database.query": the part before the point names its group. */
export async function dispatchCommand(
  command: string,
  params: CommandParams,
  sources: BridgeSources,
): Promise<CommandResult> {
  try {
    // Splits at the first point only: "a.b.c" gives "a" and "b.c". Without a point the name is
    // empty and no command is found.
    const [prefix = '', name = ''] = command.split(/\.(.*)/s);
    const group = groups[prefix];
    if (!group) throw new CommandError('UNKNOWN_PREFIX', `No handler for command prefix: ${prefix}`);
    if (group.needsWindow && sources.window.isDestroyed) {
      throw new CommandError('WINDOW_UNAVAILABLE', 'Main window is not available or has been destroyed');
    }
    // Looks at own properties only, so that a name like "toString" is unknown instead of finding
    // what every object inherits.
    const run = Object.hasOwn(group.commands, name) ? group.commands[name] : undefined;
    if (!run) throw new CommandError('UNKNOWN_COMMAND', `Unknown ${group.name} command: ${command}`);
    // Awaited inside the try, or the rejection of an asynchronous command would pass the catch.
    return { success: true, data: await run(params, sources) };
  } catch (error) {
    const code = error instanceof CommandError ? error.code : 'INTERNAL_ERROR';
    return { success: false, error: { code, message: messageOf(error) } };
  }
}
