/*
 * Lets a bridge client make the window's requests and see which channels there are. Both commands
 * rest on the one list of channels, so a name that `listChannels` does not show is refused before
 * any script runs.
 */
import { IpcChannel } from '../../common/channels';
import { messageOf } from '../../common/failures';
import { type Command, CommandError, invalidParams } from './command';

const channels: string[] = Object.values(IpcChannel);

export const requestCommands: Record<string, Command> = {
  /** Makes the request in the page, so that it takes the way of the window's own and has no more rights. */
  async invoke({ channel, args = [] }, { window }) {
    if (typeof channel !== 'string' || !channel) {
      throw invalidParams('channel parameter is required and must be a string');
    }
    if (!channels.includes(channel)) {
      const hint = 'Use ipc.listChannels to see registered channels.';
      throw new CommandError('UNKNOWN_CHANNEL', `Unknown IPC channel: ${channel}. ${hint}`);
    }
    if (!Array.isArray(args)) throw invalidParams('args parameter must be an array when provided');
    // Each part becomes a literal of the script: channel "a:b" with the arguments 1 and "x" gives
    // `"a:b", 1, "x"`.
    const list = [channel, ...args].map((argument) => JSON.stringify(argument)).join(', ');
    try {
      // The engine would answer dates as empty records.
      const invoke = `RendererBridge.ipc.invoke(${list}).then((answer) => JSON.stringify(answer))`;
      const answer = await window.runScript(invoke);
      // A request that answers nothing has no JSON text, so what comes back is not a string and
      // the result stays undefined.
      return typeof answer === 'string' ? JSON.parse(answer) : undefined;
    } catch (error) {
      throw new CommandError('IPC_ERROR', messageOf(error));
    }
  },

  listChannels() {
    // The area is what stands before the first colon, so "a:b:c" belongs to "a"; a name without a
    // colon is its own area.
    const area = (channel: string) => channel.split(':', 1)[0] ?? channel;
    // The set drops repeats and keeps the order in which the areas first appear.
    const areas = [...new Set(channels.map(area))];
    const grouped = areas.map((name) => [name, channels.filter((channel) => area(channel) === name)]);
    return { channels: Object.fromEntries(grouped), total: channels.length };
  },
};
