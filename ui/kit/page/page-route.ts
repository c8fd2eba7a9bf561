import { type RouteObject, replace } from 'react-router';
import type { MessageKey } from '../../locales/locale';
import { withPageLoader } from '../answers/page-loader';
import { PlainPage } from './plain-page';
import type { Crumb, RouteHandle } from './route-handle';

/** Brings the module of a screen, which exports it as its default. */
export type Screen = Parameters<typeof withPageLoader>[0];

/** A page of the window. Without a screen it is a plain page, which says that this version does not have it. */
export function page(path: string, titleKey: MessageKey, handle: RouteHandle = {}, screen?: Screen): RouteObject {
  const Component = screen ? withPageLoader(screen) : PlainPage;
  return { path, Component, handle: { titleKey, ...handle } satisfies RouteHandle };
}

/** For a page whose screen draws its own header. Its trail is that of its address, unless one is given. */
export const ownHeader = (...trail: Crumb[]): RouteHandle => ({
  hideDefaultBreadcrumb: true,
  ...(trail.length > 0 && { breadcrumbs: trail }),
});

export const crumb = (titleKey: MessageKey, path: string): Crumb => ({ titleKey, path });

/** An address without a page. It leads on before it is ever shown, so that the way back does not end there. */
export const leadOn = (path: string, target: string): RouteObject => ({ path, loader: () => replace(target) });
