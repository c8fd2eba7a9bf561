/*
 * Checks the request and the result of one lookup against a mocked cloud: which songs are sent,
 * which ids get links, and what is skipped.
 */
import { expect, it, vi } from 'vitest';
import { askCloud } from '../../services/api';
import { fetchTrackLinks } from './track-links';
import { trackLinksKey } from './track-links-key';

vi.mock('../../services/api', () => ({ askCloud: vi.fn() }));

it('asks for each song once and hands the links to all tracks that name it', async () => {
  const links = { categories: { stores: [{ id: 'a', name: 'A', url: 'https://a.example' }] } };
  // Written out rather than calculated, so a change to the hash of "a|b" fails here.
  const key = 'b87355a-586a8118';
  // The second key was not asked for and must not reach the result.
  vi.mocked(askCloud).mockResolvedValue({ results: { [key]: links, unknown: links } });
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const songs = [
    { id: '1', artist: 'A', title: 'B' },
    { id: '2', artist: ' a', title: 'b ' },
    { id: '3', artist: 'C', title: 'D' },
    { id: '4', artist: 'C', title: ' ' },
  ];
  expect(await fetchTrackLinks(songs)).toEqual({ results: { 1: links, 2: links } });
  expect(vi.mocked(askCloud).mock.calls[0]?.[2]?.body).toEqual([
    { id: key, artist: 'A', title: 'B' },
    { id: trackLinksKey('C', 'D'), artist: 'C', title: 'D' },
  ]);
  // Only the song with the blank title counts; the second spelling of the first song does not.
  expect(warn).toHaveBeenCalledWith('🔗 Skipped 1 tracks with missing artist/title');
  expect(await fetchTrackLinks([])).toEqual({ results: {} });
  // Still once, because an empty list returns before the cloud is asked.
  expect(askCloud).toHaveBeenCalledOnce();
});
