/*
 * Turns the engine's network events into the request, answer and failure events of a site.
 * Requests under way are kept in a map by their id, so that an answer or failure is told with the
 * same object as its request, and listeners can match the two by identity. A frame with a session
 * of its own goes through the same function, with a map of its own.
 */
import type { CDPSession, Protocol } from 'puppeteer-core';
import type { SiteEvents, SiteView } from '../../shell-sites';
import { inBackground } from '../background';

export type TellSiteEvent = <Name extends keyof SiteEvents>(name: Name, ...details: SiteEvents[Name]) => void;

export interface Asking {
  view: SiteView | undefined;
  mainFrame: string;
  tell: TellSiteEvent;
}

/** Longer posts are read from the engine when somebody asks for them. */
const MOST_POSTED_BYTES = 65_536;

/** Tells what a page asks its site, and what frames of other sites in it do, which have sessions of their own. */
export async function followRequests(session: CDPSession, asking: Asking): Promise<void> {
  const { view, mainFrame, tell } = asking;
  const open = new Map<string, SiteEvents['request'][0]>();

  session.on('Network.requestWillBeSent', ({ requestId, request, type = 'Other', frameId, redirectResponse }) => {
    const before = open.get(requestId);
    // A redirect keeps its id and brings the last answer along with the next request. A 302 from
    // /a to /b is told as request /a, answer 302, request /b.
    if (before && redirectResponse) tell('answer', before, toAnswer(redirectResponse));
    const asked = {
      view,
      isPage: type === 'Document' && frameId === mainFrame,
      kind: type.toLowerCase(),
      method: request.method,
      url: request.url,
      readBody: () => readBody(session, requestId, request),
    };
    open.set(requestId, asked);
    tell('request', asked);
  });
  session.on('Network.responseReceived', ({ requestId, response }) => {
    const asked = open.get(requestId);
    // Once answered, a request is forgotten, so a body that breaks off later is not told as a
    // failure too.
    open.delete(requestId);
    if (asked) tell('answer', asked, toAnswer(response));
  });
  session.on('Network.loadingFailed', ({ requestId, errorText }) => {
    const asked = open.get(requestId);
    open.delete(requestId);
    if (asked) tell('failure', asked, errorText);
  });
  session.on('Target.attachedToTarget', ({ sessionId, targetInfo: { type } }) => {
    // The main frame stays that of the page, so a document in such a frame never counts as the
    // page.
    const frame = type === 'iframe' ? session.connection()?.session(sessionId) : undefined;
    if (frame) inBackground(followRequests(frame, asking));
  });
  await Promise.all([
    session.send('Network.enable', { maxPostDataSize: MOST_POSTED_BYTES }),
    session.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true }),
  ]);
}

async function readBody(
  session: CDPSession,
  requestId: string,
  { postData, hasPostData }: Protocol.Network.Request,
): Promise<string | undefined> {
  // The engine can report a post without its text, as when it is over the limit. Only then is it
  // asked again.
  if (postData || !hasPostData) return postData;
  const answer = session.send('Network.getRequestPostData', { requestId });
  // The form can have no field, or its page be gone.
  return answer.then(
    (post) => post.postData,
    () => undefined,
  );
}

function toAnswer({ status, headers }: Protocol.Network.Response): SiteEvents['answer'][1] {
  // Servers write header names in any case, but listeners look them up in lower case.
  return {
    status,
    headers: Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value])),
  };
}
