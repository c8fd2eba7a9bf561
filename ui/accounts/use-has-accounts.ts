import { useQuery } from '@tanstack/react-query';
import { accounts } from './accounts';

/** Whether anybody has an account to sign in to; undefined until that is known. */
export function useHasAccounts(): boolean | undefined {
  const { data, isError } = useQuery({
    queryKey: ['has-accounts'],
    queryFn: async () => (await accounts).hasAccounts(),
    // The first account can come at any moment.
    gcTime: 0,
  });
  // When it cannot be told, the sign-in page comes first, which leads to the other.
  return isError ? true : data;
}
