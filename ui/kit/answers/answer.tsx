import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { useText } from '../../locales/use-text';
import { Placeholder } from './placeholder';
import { ReadFailure } from './read-failure';

interface AnswerProps<Data> {
  query: Pick<UseQueryResult<Data>, 'data' | 'error' | 'refetch'>;
  /** What could not be read, when it could not. */
  failure?: string;
  /** Keeps the place until the answer comes: its height, or something like it. */
  placeholder: number | ReactNode;
  children: (data: Data) => ReactNode;
}

/** Shows what a question has brought, and says so when it failed. */
export function Answer<Data>({ query, failure, placeholder, children }: AnswerProps<Data>) {
  const text = useText();
  const { data, error, refetch } = query;
  return (
    <>
      {error && <ReadFailure message={failure ?? text('figures-failed')} error={error} onRetry={refetch} />}
      {data === undefined && !error && placeholderOf(placeholder)}
      {data !== undefined && children(data)}
    </>
  );
}

const placeholderOf = (placeholder: number | ReactNode) =>
  typeof placeholder === 'number' ? <Placeholder height={placeholder} /> : placeholder;
