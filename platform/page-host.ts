import type { WebSocket } from 'ws';

/** What the shell needs of the server behind the window's pages. */
export interface PageHost {
  /** The address that pages use, whatever port the server got. */
  readonly address: string;
  /** Where the window's own page comes from: this server, or the developers'. Only this origin gets the bridge. */
  readonly pageOrigin: string;
  readonly port: number;
  /** Made anew at each start. Addresses below it reach the application itself. */
  readonly secret: string;
  /** Has the handler answer the requests below `<secret>/<host>`, whose address it sees as `harbenlow://<host>/…`. */
  mount(host: string, handler: (request: Request) => Response | Promise<Response>): void;
  /** Has the handler answer below an address made for it alone. Who knows no other reaches nothing else here. */
  mountApart(handler: (request: Request) => Response | Promise<Response>): MountedApart;
  /** Hands over every socket that our own page opens below `<secret>/<host>`, with the rest of its address. */
  acceptSockets(host: string, listener: (socket: WebSocket, path: string) => void): void;
}

export interface MountedApart {
  address: string;
  unmount(): void;
}
