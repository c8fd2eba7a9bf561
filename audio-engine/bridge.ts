/*
 * Joins the analysis page to the shell that hosts it. Orders come in through `hearShell`, are
 * revived and become events, which `listen` hands to the callbacks; news goes out through `send`
 * as one JSON text for `tellShell`.
 */
import type { EngineNews, EngineOrders } from '../common/audio-engine';
import { encode, type Marks, revive } from '../common/wire-format';

/** The one object through which the analysis page reaches the main process. */
export interface AudioEngineIPC {
  onExecute(callback: (job: EngineOrders['audio-engine:execute']) => void): () => void;
  onCancel(callback: (job: EngineOrders['audio-engine:cancel']) => void): () => void;
  sendResult(result: EngineNews['audio-engine:job-complete']): void;
  sendProgress(progress: EngineNews['audio-engine:job-progress']): void;
  sendReady(): void;
}

declare global {
  var audioEngineIPC: AudioEngineIPC | undefined;
  /** Called by the shell, which listens to `tellShell`. */
  var hearShell: (message: [channel: string, payload: unknown], marks?: Marks) => void;
}

/**
 * Keeps nothing: an order that arrives before its listener is added is lost, so listeners must be
 * there before `sendReady`.
 */
const orders = new EventTarget();

globalThis.hearShell = (message, marks) => {
  const [channel, detail] = revive(message, marks) as typeof message;
  orders.dispatchEvent(new CustomEvent(channel, { detail }));
};

globalThis.audioEngineIPC = {
  onExecute: (callback) => listen('audio-engine:execute', callback),
  onCancel: (callback) => listen('audio-engine:cancel', callback),
  sendResult: (result) => send('audio-engine:job-complete', result),
  sendProgress: (progress) => send('audio-engine:job-progress', progress),
  sendReady: () => send('audio-engine:ready', undefined),
};

function listen<Name extends keyof EngineOrders>(name: Name, callback: (order: EngineOrders[Name]) => void) {
  const listener = (event: Event) => callback((event as CustomEvent<EngineOrders[Name]>).detail);
  orders.addEventListener(name, listener);
  // Removal needs the very function that was added, hence the wrapper is kept in `listener`.
  return () => orders.removeEventListener(name, listener);
}

function send<Name extends keyof EngineNews>(name: Name, payload: EngineNews[Name]): void {
  // `JSON.stringify` gives undefined for undefined, which would put a bare word into the text that
  // no JSON parser accepts; null stays valid.
  const { json, marks = null } = encode([name, payload]);
  tellShell(`{"message":${json},"marks":${JSON.stringify(marks)}}`);
}
