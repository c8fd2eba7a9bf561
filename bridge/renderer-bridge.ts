import type { ChannelName } from '../common/channels';
import type { EventArguments, EventName, RequestAnswer, RequestArguments, RequestName } from '../common/contract';

export type EventListener<Name extends EventName> = (...payload: EventArguments<Name>) => void;

/** The one object through which a page reaches the main process. Only our own page, in its main frame, has it. */
export interface RendererBridge {
  readonly ipc: {
    send(channel: ChannelName, ...payload: unknown[]): void;
    on<Name extends EventName>(channel: Name, listener: EventListener<Name>): void;
    once<Name extends EventName>(channel: Name, listener: EventListener<Name>): void;
    off<Name extends EventName>(channel: Name, listener: EventListener<Name>): void;
    removeAllListeners(channel: EventName): void;
    invoke<Name extends RequestName>(channel: Name, ...args: RequestArguments<Name>): Promise<RequestAnswer<Name>>;
  };
  readonly shell: {
    openExternal(url: string): Promise<boolean>;
  };
}

declare global {
  /** Absent when the page is opened in a plain browser. */
  var RendererBridge: RendererBridge | undefined;
}
