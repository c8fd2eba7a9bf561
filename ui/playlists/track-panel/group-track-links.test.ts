/*
 * Checks the order of grouped links and which of them are left out.
 */
import { expect, test } from 'vitest';
import { groupTrackLinks } from './group-track-links';

test('links stand by name, without the shop that has closed', () => {
  const link = (name: string, url = `https://${name}.example`) => ({ id: name, name, url });
  const stores = [
    link('Vinyl'),
    link('Beatsource'),
    link('Old', 'https://www.beatsource.com/track/1'),
    link('Broken', 'beatsource'),
    link('Digital', 'https://shop.example/?from=beatsource'),
  ];
  // "Digital" stays because only its query names the shop, not its host. The null category must
  // come out as an empty list.
  const groups = groupTrackLinks({ stores, streaming: null });
  expect(groups.stores.map(({ name }) => name)).toEqual(['Digital', 'Vinyl']);
  expect(groups.streaming).toEqual([]);
});
