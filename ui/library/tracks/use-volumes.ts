import { useQuery } from '@tanstack/react-query';
import { askMain } from '../../kit/ask-main';

/** The drives that the library knows, also those that are away. */
export function useVolumes() {
  return useQuery({ queryKey: ['volumes'], queryFn: () => askMain('volume:getAll') });
}
