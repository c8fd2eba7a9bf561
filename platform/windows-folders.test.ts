/*
 * Checks that `parseUserFolders` reads an exported registry text, with plain and hex values mixed.
 */
import { expect, test } from 'vitest';
import { parseUserFolders } from './windows-folders';

/** As "reg export" writes a text with places to fill in. */
const expandable = (text: string) => {
  // Ends in a NUL, which the parser has to cut off, and breaks long values over several lines,
  // which it has to join.
  const bytes = Buffer.from(`${text}\0`, 'utf16le').toString('hex').match(/../g) ?? [];
  return `hex(2):${bytes.join().replace(/(.{60}),/g, '$1,\\\r\n  ')}`;
};
const KEY = '[HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders]';

// `%UserProfile%` differs in case from the variable, and "Recent" must not appear in the result.
test('reads where the user has moved Music and the like, with accents and the places filled in', () => {
  const text = [
    '\ufeffWindows Registry Editor Version 5.00',
    '',
    KEY,
    `"My Music"=${expandable('%UserProfile%\\OneDrive - Café Zoë\\Músíka')}`,
    '"Personal"="D:\\\\Mes documents"',
    '"{374DE290-123F-4565-9164-39C4925E467B}"="D:\\\\Downloads"',
    '"Recent"="C:\\\\"',
    '',
  ].join('\r\n');
  expect(parseUserFolders(text, { USERPROFILE: 'C:\\Users\\Zoë' })).toEqual({
    music: 'C:\\Users\\Zoë\\OneDrive - Café Zoë\\Músíka',
    documents: 'D:\\Mes documents',
    downloads: 'D:\\Downloads',
  });
  // A key without values is no error.
  expect(parseUserFolders(KEY, {})).toEqual({});
});
