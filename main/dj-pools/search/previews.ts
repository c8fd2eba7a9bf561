import type { PoolPreviewResolve, PoolRecipe } from '../../../common/dj-pool-recipes';
import type { ResolvedPreview } from '../../../common/dj-pools';
import { Refusal } from '../../../common/refusal';
import type { PoolCatalogService } from '../catalogue/pool-catalogue';
import type { PoolSessionManager } from '../sites/pool-session-manager';
import {
  assertApiHostAllowed,
  fetchJsonInView,
  type PageAnswer,
  type PageRequest,
  readJsonPath,
} from './pool-requests';
import type { PoolSearches } from './pool-searches';

const EXPIRED = { expired: true } as const;
const FORM = 'application/x-www-form-urlencoded';

/** Some pools give a token in place of a preview's address. Their page exchanges it for signed-in visitors. */
export async function resolvePreviewForPool(
  { slug, previewToken }: { slug: string; previewToken: string },
  {
    catalog,
    sessions,
    searches,
  }: { catalog: PoolCatalogService; sessions: PoolSessionManager; searches: PoolSearches },
): Promise<ResolvedPreview> {
  const { recipe } = catalog.requirePool(slug);
  const { previewResolve } = recipe;
  if (!previewResolve) throw new Refusal('preview-unresolvable', { slug });
  if (!sessions.findSession(slug)?.view.lastUrl) throw new Refusal('preview-without-view', { slug });
  return searches.inOwnView(slug, ({ view }, signal) =>
    resolvePreview(previewToken, previewResolve, recipe, (address, request) =>
      fetchJsonInView(view, address, request, signal),
    ),
  );
}

/** "Expired" makes the window search again, which brings new tokens. */
export async function resolvePreview(
  token: string,
  { method, urlTemplate, bodyTemplate, fileField, contentType, sessionGatedAudio }: PoolPreviewResolve,
  recipe: Pick<PoolRecipe, 'allowedNavigationHosts' | 'homepageUrl'>,
  ask: (address: string, request: PageRequest) => Promise<Pick<PageAnswer, 'ok' | 'json' | 'loginRedirect'>>,
): Promise<ResolvedPreview> {
  const expiry = jwtExpSeconds(token);
  if (expiry !== undefined && expiry <= Math.floor(Date.now() / 1000)) return EXPIRED;
  const fillIn = (template: string) => template.replace('{value}', () => encodeURIComponent(token));
  const address = fillIn(urlTemplate);
  assertApiHostAllowed(address, recipe);
  const body = bodyTemplate && fillIn(bodyTemplate);
  const answer = await ask(address, { method, body, contentType: contentType ?? (body && FORM) });
  const file = readJsonPath(answer.json, fileField);
  if (answer.loginRedirect || !answer.ok || typeof file !== 'string' || !file.trim()) return EXPIRED;
  if (!URL.canParse(file.trim(), address)) return EXPIRED;
  const { protocol, href } = new URL(file.trim(), address);
  if (protocol !== 'https:') return EXPIRED;
  const isVideo = /\.(?:mp4|m4v|webm)(?:\?|$)/i.test(href);
  return { audioUrl: href, mediaKind: isVideo ? 'video' : 'audio', sessionGated: sessionGatedAudio === true };
}

/** When a JSON Web Token ends. It is not ours to trust: the site decides. */
function jwtExpSeconds(token: string): number | undefined {
  const [, claims, signature, ...more] = token.split('.');
  if (!claims || signature === undefined || more.length > 0) return undefined;
  try {
    const { exp } = JSON.parse(Buffer.from(claims, 'base64url').toString());
    return typeof exp === 'number' ? exp : undefined;
  } catch {
    return undefined;
  }
}
