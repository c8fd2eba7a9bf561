import { type WebSocket, WebSocketServer } from 'ws';
import { desktopShell, type ShellWindow } from '../../platform/desktop-shell';
import { inBackground } from '../in-background';
import { logger } from '../logger';
import type { CommandParams } from './command';
import { type CommandResult, dispatchCommand } from './dispatch';
import { LogCapture } from './log-capture';
import { BridgeToken } from './token';

const ADDRESS = '127.0.0.1';
const MCP_BRIDGE_PORT = 51742;
const AUTHENTICATION_LIMIT_MS = 5000;
const HEARTBEAT_MS = 30_000;

/** The first message of a connection carries `token`, every later one a request. */
interface BridgeMessage {
  type?: unknown;
  token?: unknown;
  id?: unknown;
  command?: unknown;
  params?: CommandParams | null;
}

/**
 * Lets a developer's tools look into a running development build: its library, its state, its log and its window, and
 * make any request of the window. One client at a time, on this computer, which knows the secret in the token file.
 */
export class DebugBridge {
  readonly #token = new BridgeToken();
  readonly #log: LogCapture;
  readonly #server: WebSocketServer;
  #client: WebSocket | undefined;
  readonly #window: ShellWindow;

  constructor(window: ShellWindow) {
    this.#window = window;
    logger.info('[MCP Bridge] Starting debug bridge...');
    this.#log = new LogCapture(window, (entry) => {
      if (this.#client) send(this.#client, { type: 'event', event: 'log', data: entry });
    });

    const port = Number(process.env.HARBENLOW_BRIDGE_PORT) || MCP_BRIDGE_PORT;
    this.#server = new WebSocketServer({ host: ADDRESS, port });
    this.#server.on('listening', () => {
      logger.info(`[MCP Bridge] WebSocket server listening on ws://${ADDRESS}:${port}`);
      this.#admitClients();
    });
    this.#server.on('connection', (client) => this.#authenticate(client));
    this.#server.on('error', (error) => {
      const hasStarted = this.#server.address() !== null;
      logger.error(`[MCP Bridge] ${hasStarted ? 'WebSocket server error' : 'Failed to start debug bridge'}:`, error);
      if (!hasStarted) this.stop();
    });
  }

  stop(): void {
    logger.info('[MCP Bridge] Stopping debug bridge...');
    for (const client of this.#server.clients) client.terminate();
    this.#server.close();
    this.#log.stop();
    this.#token.delete();
    logger.info('[MCP Bridge] Debug bridge stopped');
  }

  /** The secret is written only once the port is ours: another run that holds the port must keep its own. */
  #admitClients(): void {
    try {
      this.#token.write();
      logger.info(`[MCP Bridge] Auth token written to ${this.#token.file}`);
      logger.info('[MCP Bridge] Debug bridge started');
    } catch (error) {
      logger.error('[MCP Bridge] Failed to write auth token:', error);
      this.stop();
    }
  }

  /** The first message of a connection must carry the secret, and come soon. */
  #authenticate(client: WebSocket): void {
    logger.info('[MCP Bridge] Client connecting (awaiting auth)');
    const limit = setTimeout(() => {
      logger.warn('[MCP Bridge] Client failed to authenticate in time');
      client.close(4003, 'Auth timeout');
    }, AUTHENTICATION_LIMIT_MS);
    client.on('error', (error) => logger.error('[MCP Bridge] WebSocket client error:', error));
    client.once('close', () => clearTimeout(limit));
    client.once('message', (message) => {
      clearTimeout(limit);
      const greeting = parse(message.toString());
      if (greeting?.type === 'auth' && this.#token.matches(greeting.token)) {
        this.#promote(client);
      } else {
        if (greeting) logger.warn('[MCP Bridge] Client presented invalid auth token');
        client.close(4003, 'Invalid auth');
      }
    });
  }

  #promote(client: WebSocket): void {
    if (this.#client) {
      logger.info('[MCP Bridge] New authenticated client — closing existing connection');
      this.#client.close(4001, 'Superseded by newer client');
      this.#client = undefined;
    }
    logger.info('[MCP Bridge] Client authenticated and connected');
    const { appVersion } = desktopShell().process;
    const greeting = { pid: process.pid, version: appVersion, platform: process.platform };
    // Before the client hears the log, so that this is the first thing it gets.
    send(client, { type: 'event', event: 'connected', data: greeting });
    this.#client = client;

    const heartbeat = dropWhenSilent(client);
    client.on('message', (message) => {
      if (client !== this.#client) return;
      inBackground('answering the debug bridge', () => this.#answer(client, message.toString()));
    });
    client.on('close', () => {
      clearInterval(heartbeat);
      logger.info('[MCP Bridge] Client disconnected');
      if (client === this.#client) this.#client = undefined;
    });
  }

  async #answer(client: WebSocket, text: string): Promise<void> {
    const request = parse(text);
    const result = await this.#run(request);
    send(client, { id: request?.id || 'unknown', type: 'response', ...result });
  }

  async #run(request?: BridgeMessage): Promise<CommandResult> {
    if (!request) return refusal('PARSE_ERROR', 'Invalid JSON');
    const { id, command, params } = request;
    if (!id || !command) return refusal('INVALID_REQUEST', 'Missing required fields: id, command');
    return dispatchCommand(String(command), params ?? {}, { window: this.#window, log: this.#log });
  }
}

/** Opens the bridge for as long as the application runs. */
export function startDebugBridge(window: ShellWindow): void {
  const bridge = new DebugBridge(window);
  desktopShell().process.onWillQuit(() => bridge.stop());
}

/** A client that did not answer the last ping by the time of the next is gone. */
function dropWhenSilent(client: WebSocket): NodeJS.Timeout {
  let isAlive = true;
  client.on('pong', () => {
    isAlive = true;
  });
  return setInterval(() => {
    if (!isAlive) return client.terminate();
    isAlive = false;
    client.ping();
  }, HEARTBEAT_MS);
}

function parse(text: string): BridgeMessage | undefined {
  try {
    const message: unknown = JSON.parse(text);
    return typeof message === 'object' && message ? message : {};
  } catch {
    return undefined;
  }
}

function refusal(code: string, message: string): CommandResult {
  return { success: false, error: { code, message } };
}

function send(client: WebSocket, message: object): void {
  if (client.readyState === client.OPEN) client.send(JSON.stringify(message));
}
