import type { RouteObject } from 'react-router';
import { hasHostedCloud } from '../config/build-settings';
import { withPageLoader } from '../kit/answers/page-loader';
import { leadOn, type Screen } from '../kit/page/page-route';
import type { RouteHandle } from '../kit/page/route-handle';

/** Its screen tells its title itself. Without a cloud there is only the page above, which says so. */
const innerPage = (path: string, screen: Screen): RouteObject =>
  hasHostedCloud ? { path, Component: withPageLoader(screen) } : leadOn(path, '/ai-agents');

export const aiDiscoveryRoutes: RouteObject[] = [
  {
    path: 'ai-agents',
    handle: { titleKey: 'ai-agent' } satisfies RouteHandle,
    children: [
      { path: '', Component: withPageLoader(() => import('./landing/ai-agents-landing-page')) },
      innerPage('new', () => import('./conversation/ai-conversation-page')),
      innerPage(':playlistId', () => import('./detail/ai-playlist-detail-page')),
    ],
  },
];
