/*
 * Wraps the changing requests of the set history as React Query mutations. They all go through one
 * generic hook that sends its argument to the main process over a named channel, and the exported
 * hooks group these mutations by subject.
 */
import { useMutation } from '@tanstack/react-query';
import type { RequestArguments, RequestName } from '../../common/contract';
import { askMain } from '../kit/ask-main';

/** What the user adds to the history. `stale-answers.ts` says what each change makes go stale. */

type ChangeName = Extract<RequestName, `set-history:${string}`>;

function useChange<Name extends ChangeName>(channel: Name) {
  type Arguments = RequestArguments<Name>;
  // A mutation takes a single value while askMain takes an argument list, so the value is wrapped
  // in a list of one. The cast is needed because TypeScript cannot match that list to a generic
  // channel.
  return useMutation({
    mutationFn: (argument: Arguments[0]) => askMain(channel, ...([argument] as unknown as Arguments)),
  });
}

export const useUpdateForgottenState = () => ({ update: useChange('set-history:forgotten-update') });

/**
 * Each of the three is a mutation of its own, with its own pending and error state.
 */
export const useVenueMutations = () => ({
  findOrCreate: useChange('set-history:venues:find-or-create'),
  update: useChange('set-history:venues:update'),
  remove: useChange('set-history:venues:delete'),
});

export const useEventTypeMutations = () => ({
  findOrCreate: useChange('set-history:event-types:find-or-create'),
  update: useChange('set-history:event-types:update'),
  remove: useChange('set-history:event-types:delete'),
});

export const useSetMetadataMutation = () => useChange('set-history:set-metadata:set');
