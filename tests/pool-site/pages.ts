/*
 * Builds the HTML of the record pools as strings, without any state of its own. The frame takes a
 * visitor and the content of a page, and the sign-in form and the search results are such
 * contents. Results hold only empty places at first; a script in the browser then fetches a row
 * for each and puts it there. The captcha page stands apart from the frame.
 */
import type { Song } from './songs';

const STYLE = `
  body { margin: 0; font: 16px/1.5 system-ui, sans-serif; background: #f6f4ef; color: #222 }
  header { display: flex; gap: 24px; align-items: center; padding: 16px 32px; background: #23395b; color: white }
  header a { color: white } header form { flex: 1 } header input { width: 100%; padding: 8px; border: 0; border-radius: 4px }
  main { max-width: 860px; margin: 32px auto; padding: 0 32px }
  .track { list-style: none; padding: 12px; margin: 8px 0; background: white; border-radius: 6px; min-height: 72px }
  .versions { display: flex; flex-wrap: wrap; gap: 12px; margin-top: 4px } .artist { color: #666; margin-right: 8px }
  .card { max-width: 320px; margin: 64px auto; display: grid; gap: 12px; padding: 24px; background: white; border-radius: 6px }
  .card input, .card button { padding: 10px; font: inherit }
`;

/**
 * What the frame has to know about who is looking: it decides between the links to the account and
 * the link to the sign-in form.
 */
export interface Visitor {
  siteName: string;
  isSignedIn: boolean;
  /** Where the sign-in form is. */
  signInUrl: string;
}

/**
 * The content goes in as it is, because it is HTML. Whoever builds it has to escape the texts in
 * it first; only the query and the sign-in address are escaped here.
 */
export function page({ siteName, isSignedIn, signInUrl }: Visitor, content: string, query = ''): string {
  const account = isSignedIn
    ? '<a href="/account">My account</a> <a href="/logout">Log out</a>'
    : `<a href="${safe(signInUrl)}">Log in</a>`;
  return `<!doctype html><meta charset="utf-8"><title>${siteName}</title><style>${STYLE}</style>
    <header><strong>${siteName}</strong>
      <form role="search" action="/search"><input type="search" name="q" value="${safe(query)}" placeholder="Search songs"></form>
      ${account}</header>
    <main>${content}</main>`;
}

/**
 * The form names no action, so the browser posts it to the address it came from. That keeps the
 * sign-in on the host that showed the form.
 */
export function signInForm(notice = ''): string {
  return `<form class="card" method="post"><h1>Log in</h1><p role="alert">${notice}</p>
    <input type="email" name="email" placeholder="Email" autocomplete="username">
    <input type="password" name="password" placeholder="Password" autocomplete="current-password">
    <button type="submit">Log in</button></form>`;
}

/** Each row is fetched when its place comes into view, as on many sites. */
export function results(found: Song[], query: string): string {
  if (found.length === 0) return `<p>Nothing found for "${safe(query)}".</p>`;
  // The height keeps the empty places apart; without it they would all be in view at once. With 72
  // pixels each and a margin of 2000, about 27 places beyond the view are fetched ahead. Each
  // place is fetched once, as it is no longer watched after that.
  return `<ol id="results">${found.map(({ id }) => `<div class="place" data-row="/row/${id}" style="min-height: 72px"></div>`).join('')}</ol>
    <script>
      const watcher = new IntersectionObserver((entries) => {
        for (const { isIntersecting, target } of entries) {
          if (!isIntersecting) continue;
          watcher.unobserve(target);
          fetch(target.dataset.row).then((answer) => answer.text()).then((row) => { target.outerHTML = row; });
        }
      }, { rootMargin: '2000px' });
      for (const place of document.querySelectorAll('.place')) watcher.observe(place);
    </script>`;
}

/**
 * A locked version shows its label without a link. The links carry the id of the version, not that
 * of the song.
 */
export function row({ id, artist, title, versions }: Song): string {
  const cells = versions.map(({ id: version, label, isLocked }) =>
    isLocked
      ? `<span class="variant-label">${label}</span>`
      : `<a class="variant-label download" href="/download/${version}">${label}</a>`,
  );
  return `<li class="track" data-track-id="${id}"><span class="artist">${safe(artist)}</span><span class="title">${safe(title)}</span>
    <div class="versions">${cells.join('')}</div></li>`;
}

/**
 * The button posts to an address that ends the trouble, so a person can get past this page.
 */
export const CAPTCHA = `<!doctype html><title>Just a moment…</title><style>${STYLE}</style>
  <form class="card" method="post" action="/captcha-solved"><h1>Are you human?</h1>
  <div class="cf-turnstile" data-sitekey="test"></div><button type="submit">I am</button></form>`;

/**
 * Turns a character into its number, so "<" becomes "&#60;". Single quotes stay as they are, so
 * attributes with such a text need double quotes.
 */
function safe(text: string): string {
  return text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`);
}
