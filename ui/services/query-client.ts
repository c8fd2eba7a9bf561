import { QueryClient } from '@tanstack/react-query';

/** Most answers come from the main process, which is there without a network and does not change its mind. */
export const queryClient = new QueryClient({
  defaultOptions: { queries: { networkMode: 'always', retry: false }, mutations: { networkMode: 'always' } },
});
