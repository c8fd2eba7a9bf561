/*
 * Checks that renderMarkdownLinks cuts a text into plain strings and links, written in the table
 * as a nested array with the label, and that a release day does not shift with the time zone.
 */
import { isValidElement } from 'react';
import { expect, test, vi } from 'vitest';
import { formatReleaseDate } from './release-date';
import { renderMarkdownLinks } from './with-links';

test.each([
  ['No link', ['No link']],
  ['See [the site](https://a.example/b) now', ['See ', ['the site'], ' now']],
  ['[A](http://a.example)[B](https://b.example)', ['', ['A'], '', ['B'], '']],
  ['[Bad](javascript:alert(1))', ['[Bad](javascript:alert(1))']],
])('%j has its links', (text, pieces) => {
  const shown = renderMarkdownLinks(text).filter((piece) => piece !== null);
  expect(shown.map((piece) => (isValidElement<{ children: string }>(piece) ? [piece.props.children] : piece))).toEqual(
    pieces,
  );
});

test('a release has the same day everywhere', () => {
  // At midnight UTC it is still July 16 in Honolulu, so formatting in local time would fail here.
  for (const zone of ['Pacific/Honolulu', 'Pacific/Auckland']) {
    vi.stubEnv('TZ', zone);
    expect(formatReleaseDate('2026-07-17')).toBe('July 17, 2026');
  }
  vi.unstubAllEnvs();
});
