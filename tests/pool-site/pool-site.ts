/*
 * Serves two record pools over HTTPS from one local server and tells them apart by the host name
 * of the request. Every request is noted, then meets the trouble that is set, and then goes to one
 * of three places: signed files, the interface for programs, or the pages for visitors. Sessions
 * and signed links live in memory and end with the object. Tests steer the site through its public
 * fields and read from it what was asked and who signed in. The port is known only after the
 * start, and the addresses are built from it.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { type Certificate, makeCertificate } from './certificate';
import { CAPTCHA, page, results, row, signInForm, type Visitor } from './pages';
import { findSongs, findVersion, songs, soundOf } from './songs';

/** The sign-in form is on the site itself, or on a host of its own. */
const SITES: Record<string, { name: string; signInHost: string }> = {
  'spinvault.test': { name: 'Spin Vault', signInHost: 'www.spinvault.test' },
  'cratebase.test': { name: 'Crate Base', signInHost: 'login.cratebase.test' },
};
/**
 * Three hosts for each of the two domains, six in all. The certificate has to name each of them.
 */
const HOSTS = Object.keys(SITES).flatMap((domain) => ['www', 'login', 'files'].map((part) => `${part}.${domain}`));

export const MEMBER = { email: 'kim@example.com', password: 'Turntables!1210' };

/** What goes wrong with every page until it is set back. "broken": the connection is lost half-way through each answer. */
/** "stuck": its pages come, and what they show never does. */
export type Trouble = 'captcha' | 'maintenance' | 'slow' | 'stuck' | 'broken' | undefined;

/**
 * Whatever is left out gets a default when it is sent: status 200, HTML, no more headers and an
 * empty body.
 */
interface Answer {
  status?: number;
  type?: string;
  headers?: Record<string, string>;
  body?: string | Buffer;
}

/**
 * Two record pools that do not exist, for tests and for trying things out. Their names lead nowhere, so whoever visits
 * them needs the switches of `browserSwitches`.
 */
export class PoolSite {
  trouble: Trouble;
  /** Everybody counts as signed in. */
  isOpenToAll = false;
  /** Its links for downloads lead to a host of somebody else. */
  keepsFilesElsewhere = false;
  /** Every request that came, as "GET www.spinvault.test/search?q=…". */
  readonly requests: string[] = [];
  /**
   * Holds failed tries too, in the order they came.
   */
  readonly signIns: { email: string; isRight: boolean }[] = [];
  /** Visitors who are signed in, each with the domain that knows them. */
  readonly #sessions = new Map<string, string>();
  /** Signed addresses that work. The first one for each file does not. */
  readonly #signatures = new Map<string, number>();
  /**
   * Ids of versions for which a program has already been given its first link, the one that fails.
   */
  readonly #refused = new Set<number>();
  readonly certificate: Certificate;
  /** It stays known to answers that are still on their way when the site stops. */
  port = 0;
  readonly #server: Server;

  private constructor(certificate: Certificate) {
    this.certificate = certificate;
    this.#server = createServer(certificate, async (request, response) => {
      // An answer's own headers are written last, so they can replace the type and the length.
      const { status = 200, type = 'text/html; charset=utf-8', headers = {}, body = '' } = await this.#answer(request);
      const length = Buffer.byteLength(body);
      response.writeHead(status, { 'Content-Type': type, 'Content-Length': length, ...headers });
      // The header has promised the full length, so the client can tell that something is missing:
      // of 1000 bytes it gets 500, and then the connection is gone.
      if (this.trouble !== 'broken') response.end(body);
      else response.write(Buffer.from(body).subarray(0, length / 2), () => request.socket.destroy());
    });
  }

  static async start(port = 0): Promise<PoolSite> {
    const site = new PoolSite(makeCertificate(HOSTS));
    // Port 0 lets the system pick a free one, so several sites can run side by side. The real
    // number can be read only once the server listens.
    await new Promise<void>((resolve) => site.#server.listen(port, '127.0.0.1', resolve));
    site.port = (site.#server.address() as AddressInfo).port;
    return site;
  }

  /** The sign-in form of "cratebase" is on another host than its pages. */
  address(site: 'spinvault' | 'cratebase' = 'spinvault'): string {
    return `https://www.${site}.test:${this.port}/`;
  }

  get browserSwitches(): string[] {
    // The names are in no DNS, and the certificate is signed by nobody the browser knows, so it
    // needs a switch for each.
    return ['--host-resolver-rules=MAP *.test 127.0.0.1', '--ignore-certificate-errors', '--test-type'];
  }

  /** Lets the application reach the site, from its browser and by itself. */
  get environment(): Record<string, string> {
    return {
      HARBENLOW_SITE_SWITCHES: this.browserSwitches.join(' '),
      NODE_EXTRA_CA_CERTS: this.certificate.file,
      NODE_OPTIONS: `--require=${fileURLToPath(new URL('resolve-test-hosts.cjs', import.meta.url))}`,
    };
  }

  signEverybodyOut(): void {
    // Browsers keep their cookies, but these no longer lead to a session. While the site is open
    // to all, this changes nothing.
    this.#sessions.clear();
  }

  async stop(): Promise<void> {
    // Closing waits until the last connection has ended, and browsers keep theirs open, so they
    // are cut first.
    this.#server.closeAllConnections();
    await new Promise((resolve) => this.#server.close(resolve));
  }

  async #answer(request: IncomingMessage): Promise<Answer> {
    const url = new URL(request.url ?? '/', `https://${request.headers.host}`);
    this.requests.push(`${request.method} ${url.hostname}${url.pathname}${url.search}`);
    // Comes before the troubles, or a captcha that was set by address could not be taken back the
    // same way.
    const [, wish] = /^\/trouble\/(.*)/.exec(url.pathname) ?? [];
    if (wish) return this.#changeTrouble(wish);
    if (url.pathname === '/captcha-solved') return this.#changeTrouble('none');
    if (this.trouble === 'captcha') return { status: 403, headers: { 'cf-mitigated': 'challenge' }, body: CAPTCHA };
    if (this.trouble === 'maintenance') return { status: 503, body: '<h1>We are back soon</h1>' };
    // Only delays the answer; after that the request is handled as usual.
    if (this.trouble === 'slow') await pause(5000);
    // The page itself comes at once and only its rows wait. The timer does not keep the process
    // running when everything else is done.
    if (this.trouble === 'stuck' && url.pathname.startsWith('/row/')) await pause(60_000, undefined, { ref: false });
    // Files need no session. The signature in the link is what counts, so this comes before the
    // check of who is signed in.
    if (url.hostname.startsWith('files.')) return this.#sendSigned(url);
    return url.pathname.startsWith('/api/') ? this.#answerProgram(request, url) : this.#answerVisitor(request, url);
  }

  /** For who tries things out by hand: /trouble/captcha, /trouble/maintenance, /trouble/slow, /trouble/broken, /trouble/none. */
  #changeTrouble(wish: string): Answer {
    // Signing out is done once and leaves the current trouble as it is; the other words stay in
    // force until the next change.
    if (wish === 'signed-out') this.signEverybodyOut();
    else this.trouble = wish === 'none' ? undefined : (wish as Trouble);
    return redirect('/');
  }

  async #answerVisitor(request: IncomingMessage, url: URL): Promise<Answer> {
    const domain = domainOf(url);
    const site = SITES[domain];
    if (!site) return { status: 404 };
    const isSignedIn = this.#isSignedIn(request, domain);
    const visitor: Visitor = {
      siteName: site.name,
      isSignedIn,
      signInUrl: `https://${site.signInHost}:${this.port}/login`,
    };
    // "/row/12" gives the area "row" and the id "12". The home page gives an empty area.
    const [, area = '', id = ''] = url.pathname.split('/');

    if (area === 'login' && request.method === 'POST') return this.#signIn(await text(request), visitor, domain);
    if (area === 'login') return { body: page(visitor, signInForm()) };
    if (area === 'logout') {
      this.#sessions.delete(sessionOf(request));
      return redirect('/');
    }
    if (area === '') return { body: page(visitor, '<h1>New this week</h1><p>Fresh versions for your next set.</p>') };
    // Everything above is open to guests; whatever follows needs a session and leads to the form
    // without one.
    if (!isSignedIn) return redirect(visitor.signInUrl);

    if (area === 'search' || area === 'browse') {
      // Search pages may call the query "q" or "query"; "q" wins if both are there.
      const query = url.searchParams.get('q') ?? url.searchParams.get('query') ?? '';
      return { body: page(visitor, results(findSongs(query), query), query) };
    }
    // Means something only for rows. In a download address the id belongs to a version, which is
    // looked up elsewhere.
    const song = songs.find((candidate) => candidate.id === Number(id));
    if (area === 'row' && song) return { body: row(song) };
    if (area === 'download') return this.keepsFilesElsewhere ? this.#leadToFile(Number(id)) : sendFile(Number(id));
    if (area === 'account') return { body: page(visitor, `<h1>My account</h1><p>${MEMBER.email}</p>`) };
    return { status: 404, body: page(visitor, '<h1>Not found</h1>') };
  }

  /**
   * Notes the try first, right or wrong. A wrong one gets the form again with status 200, so only
   * the page tells that it failed.
   */
  #signIn(form: string, visitor: Visitor, domain: string): Answer {
    const fields = new URLSearchParams(form);
    const email = fields.get('email') ?? '';
    const isRight = email === MEMBER.email && fields.get('password') === MEMBER.password;
    this.signIns.push({ email, isRight });
    if (!isRight) return { body: page(visitor, signInForm('Wrong email or password.')) };
    const session = randomUUID();
    this.#sessions.set(session, domain);
    const cookie = `session=${session}; Domain=${domain}; Path=/; Secure; HttpOnly; SameSite=Lax`;
    // These headers replace those of the redirect as a whole, so the location has to be repeated
    // next to the cookie.
    return {
      ...redirect(`https://www.${domain}:${this.port}/`),
      headers: { Location: `https://www.${domain}:${this.port}/`, 'Set-Cookie': cookie },
    };
  }

  /**
   * A session counts only on the domain where it began: one from spinvault.test does not sign
   * anybody in at cratebase.test.
   */
  #isSignedIn(request: IncomingMessage, domain: string): boolean {
    return this.isOpenToAll || this.#sessions.get(sessionOf(request)) === domain;
  }

  /** The same songs for programs: /api/search?q=…, /api/download?rid=…&tid=… */
  #answerProgram(request: IncomingMessage, url: URL): Answer {
    // Programs get a status and JSON instead of the way to the form.
    if (!this.#isSignedIn(request, domainOf(url))) return json({ error: 'Please log in.' }, 401);
    if (url.pathname === '/api/search') {
      const found = findSongs(url.searchParams.get('q') ?? '').map(({ id, artist, title, versions }) => ({
        id,
        artist,
        title,
        versions: versions
          .filter(({ isLocked }) => !isLocked)
          .map(({ id: version, label }) => ({ id: version, label })),
      }));
      return json({ data: { results: found } });
    }
    const file = findVersion(Number(url.searchParams.get('tid')));
    // The version has to belong to the song that is named. An unknown version ends here as well,
    // so there is a file from here on.
    if (url.pathname !== '/api/download' || file?.song.id !== Number(url.searchParams.get('rid'))) return json({}, 404);
    const signature = randomUUID();
    const { id } = file.version;
    // The first link for version 7 is handed out but not remembered, so it answers 403. The second
    // request finds 7 among the refused and gets a link that works, as do all later ones.
    if (this.#refused.has(id)) this.#signatures.set(signature, id);
    this.#refused.add(id);
    const address = `https://files.${domainOf(url)}:${this.port}/${id}.mp3?signature=${signature}`;
    return json({ url: address, filename: `${file.song.artist} - ${file.song.title} (${file.version.label}).mp3` });
  }

  /**
   * Links from the pages work at the first try. The host is the same for both pools, so for Spin
   * Vault the file lies on another domain.
   */
  #leadToFile(id: number): Answer {
    const signature = randomUUID();
    this.#signatures.set(signature, id);
    return redirect(`https://files.cratebase.test:${this.port}/${id}.mp3?signature=${signature}`);
  }

  #sendSigned(url: URL): Answer | Promise<Answer> {
    // The signature stays after use, so the same link can be fetched again.
    const id = this.#signatures.get(url.searchParams.get('signature') ?? '');
    return id === undefined ? { status: 403, body: 'This link has expired.' } : sendFile(id);
  }
}

async function sendFile(id: number): Promise<Answer> {
  const file = findVersion(id);
  if (!file) return { status: 404 };
  // Header values cannot hold every letter a title may have, so the name is percent-encoded: a
  // space becomes "%20".
  const name = encodeURIComponent(`${file.song.artist} - ${file.song.title} (${file.version.label}).mp3`);
  const headers = { 'Content-Disposition': `attachment; filename*=UTF-8''${name}` };
  return { type: 'audio/mpeg', headers, body: await soundOf(file) };
}

/**
 * With 303 the browser goes on with GET, also after the form was posted.
 */
function redirect(address: string): Answer {
  return { status: 303, headers: { Location: address } };
}

function json(value: unknown, status = 200): Answer {
  return { status, type: 'application/json', body: JSON.stringify(value) };
}

/**
 * Keeps the last two parts: login.cratebase.test becomes cratebase.test, the form in which sites
 * and sessions are stored.
 */
function domainOf({ hostname }: URL): string {
  return hostname.split('.').slice(-2).join('.');
}

/**
 * The name has to stand at the start or after a separator, so "theme=dark; session=abc" gives
 * "abc", while a cookie whose name merely ends in "session" is passed over.
 */
function sessionOf({ headers }: IncomingMessage): string {
  return /(?:^|; )session=([^;]+)/.exec(headers.cookie ?? '')?.[1] ?? '';
}
