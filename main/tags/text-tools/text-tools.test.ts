/*
 * Checks the text tools by pairs of input and expected text, each run through `toolFor` as in a
 * preview. Two more tests cover the steps around the tools: reading texts with their places out of
 * the tags, and writing edits back by those places. No database is needed, since these functions
 * work on plain values.
 */
import { describe, expect, it } from 'vitest';
import type { TextToolOperation } from '../../../common/tags';
import { editTexts } from './apply-text-edits';
import { extractFieldValues } from './find-changes';
import { toolFor } from './text-tools-service';

type Case = [text: string, result: string];

/**
 * The options are spread last, so a case names only the switches that it turns on.
 */
const find = (find: string, replace: string, options = {}): TextToolOperation => {
  const switches = { caseSensitive: false, wholeWord: false, removeEmptyBrackets: false };
  return { type: 'find-replace', find, replace, ...switches, ...options };
};
const titleCase: TextToolOperation = { type: 'change-case', mode: 'titlecase' };
const toAscii: TextToolOperation = { type: 'convert-ascii' };
/**
 * Without stripEmails the default of `stripUrls` applies, which takes e-mail addresses out too.
 * Cases that keep them spread this and set it to false.
 */
const strip: TextToolOperation = { type: 'strip-urls', mode: 'remove-url' };

describe.each<[tool: string, operation: TextToolOperation, cases: Case[]]>([
  ['a whole word', find('mix', 'edit', { wholeWord: true }), [['Remix (Club Mix)', 'Remix (Club edit)']]],
  ['any text', find('mix', 'edit'), [['Remix (Club Mix)', 'Reedit (Club edit)']]],
  ['letters as written', find('mix', 'edit', { caseSensitive: true }), [['Mix mix', 'Mix edit']]],
  [
    'a word in another language',
    find('cole', 'x', { wholeWord: true }),
    [
      ['École', 'École'],
      ['Nat Cole', 'Nat x'],
    ],
  ],
  ['brackets as a word', find('(Extended)', '', { wholeWord: true }), [['Song (Extended)', 'Song (Extended)']]],
  ['text with signs', find('s', '$$&'), [['Kesha', 'Ke$$&ha']]],
  [
    'text in brackets',
    find('feat. X', '', { removeEmptyBrackets: true }),
    [
      ['Song (feat. X)', 'Song'],
      ['Song [(feat. X)]  Mix', 'Song Mix'],
    ],
  ],
  [
    'the end of a text',
    find('(Radio Edit)', ''),
    [
      ['Song (Radio Edit)', 'Song'],
      ['Another song ', 'Another song '],
    ],
  ],
  ['nothing', find('', 'x'), [['Song', 'Song']]],
  [
    'title case',
    titleCase,
    [
      ['the best of dj tunes in the uk', 'The Best of DJ Tunes in the UK'],
      ['rnb classics', 'R&B Classics'],
      ['(hello  world)', '(Hello  World)'],
      ['dj solenne ft. mc orvo (Feat. kim)', 'DJ Solenne ft. MC Orvo (feat. Kim)'],
      ['über ÉTOILE CAFÉ', 'Über Étoile Café'],
      ['ПРИВЕТ 99 !', 'Привет 99 !'],
      ['Hip-Hop pop/Dance HIP-HOP www.label.com', 'Hip-Hop Pop/Dance Hip-hop www.label.com'],
      ["sinéad O'Connor & D'Angelo DON'T GENE McFadden i'M", "Sinéad O'Connor & D'Angelo Don't Gene McFadden I'm"],
      ['song_(Clean)', 'Song_(Clean)'],
      ['get it: bit.ly/aBc or bob@label.com', 'Get It: bit.ly/aBc or bob@label.com'],
      ["2PAC: 21ST century (90S) 80's", "2Pac: 21st Century (90s) 80's"],
    ],
  ],
  ['upper case', { type: 'change-case', mode: 'uppercase' }, [['Straße', 'STRASSE']]],
  [
    'plain letters',
    toAscii,
    [
      ['Café Ærø', 'Cafe AEro'],
      ['Cafe\u0301', 'Cafe'],
      ['한국 ガ Йод', '한국 ガ Йод'],
    ],
  ],
  ['plain letters but for some', { type: 'convert-ascii', excludeChars: ['é'] }, [['Café É Ærø', 'Café É AEro']]],
  [
    'no addresses',
    strip,
    [
      ['Ann - www.example.com', 'Ann'],
      ['https://example.com/x?y', ''],
      ['Mail bob@mail.label.co.uk now', 'Mail now'],
      ['Song | label.com @ann', 'Song'],
      ['Song (feat. Bob) [www.label.com]', 'Song (feat. Bob)'],
      ['Song | www.label.com | Ann', 'Song | Ann'],
      ['03.In My Mind', '03.In My Mind'],
      ['@ann', '@ann'],
      ['Song feat.DJ Snake vs.No ft.Me', 'Song feat.DJ Snake vs.No ft.Me'],
    ],
  ],
  [
    'no addresses but e-mails',
    { ...strip, stripEmails: false },
    [
      ['bob@mail.label.com', 'bob@mail.label.com'],
      ['x@label.com www.label.com', 'x@label.com'],
    ],
  ],
  [
    'no text with an address',
    { ...strip, mode: 'clear-tag' },
    [
      ['Free on label.com!', ''],
      ['Ann feat. Bob', 'Ann feat. Bob'],
    ],
  ],
])('%s', (_tool, operation, cases) => {
  // Each pair is spread into text and result, which also name the test.
  it.each(cases)('%s: %s', (text, result) => {
    expect(toolFor(operation)(text)).toBe(result);
  });
});

it('takes each text of a list by its place', () => {
  // The cast lets a number into the list, as tags parsed from JSON are not checked against their
  // type. Bob keeps place 3 though two values before him are skipped.
  const artist = ['Ann', '', 3, 'Bob'] as string[];
  const values = [
    { value: 'Ann', arrayIndex: 0 },
    { value: 'Bob', arrayIndex: 3 },
  ];
  expect(extractFieldValues({ artist }, 'artist')).toEqual(values);
  // A list field that holds a bare text yields nothing, rather than a value without a place.
  expect(extractFieldValues({ genre: 'House' as never }, 'genre')).toEqual([]);
  expect(extractFieldValues({ title: 'Song' }, 'title')).toEqual([{ value: 'Song' }]);
});

it('edits only texts that are still what was shown', () => {
  const tags = { title: 'Song', artist: ['Ann', 'Bob'], genre: ['House', 'house'] };
  // Applied in this order. Emptying Ann leaves '' at place 0, so Bob is still found at 1. Place 2
  // does not exist, and the title is "Song" rather than "Old", so both of these edits are skipped.
  // The genres become two equal texts, which are merged at the end.
  const edits = [
    { field: 'artist', arrayIndex: 0, currentValue: 'Ann', newValue: '' },
    { field: 'artist', arrayIndex: 1, currentValue: 'Bob', newValue: 'Rob' },
    { field: 'artist', arrayIndex: 2, newValue: 'Cleo' },
    { field: 'genre', arrayIndex: 1, currentValue: 'house', newValue: 'House' },
    { field: 'title', currentValue: 'Old', newValue: 'New' },
  ] as const;
  // `editTexts` does not look at trackId; grouping by track is up to its caller.
  const all = edits.map((edit) => ({ trackId: 1, ...edit }));
  // The count is of edits, not of values left: the merged genre counts, which with the two artists
  // makes 3. The title is missing from the values, so it would not be written.
  expect(editTexts(tags, all)).toEqual({ values: { artist: ['', 'Rob'], genre: ['House'] }, count: 3 });
});
