/*
 * Runs readMovieAtom on small buffers built in memory, with a read callback in place of a file, to
 * check what it returns and how much it asks for.
 */
import { expect, it } from 'vitest';
import { bytes, u32 } from '../../../tests/tag-bytes';
import { readMovieAtom } from './mp4-atoms';

/**
 * The length counts its own eight header bytes, so "mvhd" around the six letters of "length"
 * claims 14.
 */
const atom = (type: string, ...content: Buffer[]) => bytes(u32(8 + bytes(...content).length), type, ...content);

it('reads what a film says about itself, without its tracks', async () => {
  const file = bytes(
    atom('ftyp', bytes('qt  ')),
    atom('moov', atom('mvhd', bytes('length')), atom('trak', bytes('tables')), atom('udta', bytes('title'))),
  );
  const movie = await readMovieAtom((position, length) => file.subarray(position, position + length), file.length);
  expect(movie).toEqual(bytes(atom('mvhd', bytes('length')), atom('udta', bytes('title'))));
});

it('does not believe a length that would take all memory', async () => {
  const size = 3 * 1024 ** 3;
  // Both claims fit the file size passed below, so only the limit of 32 MiB makes the reader skip
  // "udta".
  const start = bytes(u32(size), 'moov', u32(size - 8), 'udta');
  const asked: number[] = [];
  const read = (position: number, length: number) => {
    asked.push(length);
    return start.subarray(position, position + length);
  };
  expect(await readMovieAtom(read, size)).toEqual(Buffer.alloc(0));
  // Only the two headers are read, 16 bytes each.
  expect(Math.max(...asked)).toBeLessThan(100);
});
