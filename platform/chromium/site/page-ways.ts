import type { CDPSession, Protocol } from 'puppeteer-core';
import { inBackground } from '../background';

interface GuardedPage {
  targetId: string;
  session: CDPSession;
  isShown: boolean;
  mayVisit(url: string): boolean;
  /** Whether somebody waits for a file that the site is to offer. */
  isFileAwaited(): boolean;
  onRefuse(url: string, isRedirect: boolean): void;
}

/**
 * Holds each step of the page's way to another page, and lets only those go on that stay within the site. Files are no
 * pages: many sites keep them on another host, and lead there by a redirect. Whether it is one, only its answer tells.
 */
export function guardWays({ targetId, session, isShown, mayVisit, isFileAwaited, onRefuse }: GuardedPage): void {
  session.on('Fetch.requestPaused', (step) => {
    const { requestId, frameId, request, redirectedRequestId, responseErrorReason } = step;
    const isRedirect = redirectedRequestId !== undefined;
    const isWithin = frameId !== targetId || mayVisit(request.url);
    const goOn = (options = {}) => inBackground(session.send('Fetch.continueRequest', { requestId, ...options }));
    const refuse = () => {
      inBackground(session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }));
      onRefuse(request.url, isRedirect);
    };

    const { responseStatusCode: responseCode, responseHeaders = [] } = step;
    if (responseCode === undefined && !responseErrorReason) {
      const mayBeFile = isFileAwaited() || (isShown && isRedirect);
      if (isWithin && !isFileAwaited()) goOn();
      else if (mayBeFile) goOn({ interceptResponse: true });
      else refuse();
    } else if (responseCode === 200 && isFile(responseHeaders)) {
      const answer = { requestId, responseCode, responseHeaders: toAttachment(responseHeaders) };
      if (isFileAwaited()) inBackground(session.send('Fetch.continueResponse', answer));
      else goOn();
    } else {
      // The next step of a redirect is held in its turn.
      const isPage = responseCode !== undefined && (responseCode < 300 || responseCode >= 400);
      if (isPage && !isWithin) refuse();
      else goOn();
    }
  });
}

type Headers = Protocol.Fetch.HeaderEntry[];

const DISPOSITION = 'content-disposition';
const findHeader = (headers: Headers, wanted: string) =>
  headers.find(({ name }) => name.toLowerCase() === wanted)?.value.trim() ?? '';

/** What a browser shows as a page. Hosts of files have many names for a song. */
const PAGE = /^(?:$|text\/|image\/|application\/(?:json|pdf|xml|xhtml))/i;

function isFile(headers: Headers): boolean {
  const isOffered = /^attachment/i.test(findHeader(headers, DISPOSITION));
  return isOffered || !PAGE.test(findHeader(headers, 'content-type'));
}

/** The browser would play a song that is not offered as a file. */
function toAttachment(headers: Headers): Headers {
  const value = findHeader(headers, DISPOSITION).replace(/^inline/i, 'attachment') || 'attachment';
  return [...headers.filter(({ name }) => name.toLowerCase() !== DISPOSITION), { name: 'Content-Disposition', value }];
}
