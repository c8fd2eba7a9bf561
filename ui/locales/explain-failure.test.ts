import { createIntl } from 'react-intl';
import { expect, test } from 'vitest';
import { errorOf, failureOf } from '../../common/failures';
import { Refusal } from '../../common/refusal';
import { explainFailure } from './explain-failure';
import { loadLocaleMessages, type MessageKey } from './locale';

async function textsOf(locale: string) {
  const { formatMessage } = createIntl({ locale, messages: await loadLocaleMessages(locale) });
  return (id: MessageKey, values?: Record<string, string | number>) => formatMessage({ id }, values);
}
const french = await textsOf('fr');
const english = await textsOf('en');

test('a refusal is told in the language of the window, with the failures that it names', () => {
  const path = '/Volumes/damaged goods';
  const full = Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
  const refusal = new Refusal('about', { name: 'House', reason: new Refusal('not-made', { path, reason: full }) });
  expect(refusal.message).toBe(`House: ${path} could not be made: ENOSPC: no space left on device, write`);
  // As the window gets it from another process.
  const crossed = errorOf(JSON.parse(JSON.stringify(failureOf(refusal))));
  expect(explainFailure(crossed, english)).toBe(`House: ${path} could not be made: The drive is full.`);
  expect(explainFailure(crossed, french)).toBe(`House\u00a0: ${path} n’a pas pu être créé\u00a0: Le disque est plein.`);
});

test.each([
  ["EPERM: operation not permitted, rename '/m/a.mp3.tmp' -> '/m/a.mp3'", french('reason.locked')],
  ['ENOSPC: no space left on device, write', 'Le disque est plein.'],
  ['EIO: i/o error, read', french('reason.system-failure')],
  ['File not found', french('file-missing')],
  ['There is no sound in it', french('reason.damaged')],
  ['Unsupported file format: .xyz', 'Les tags des fichiers .xyz ne peuvent pas être modifiés'],
  [
    'House: The file is damaged and was left as it is\nTechno: Serato backup failed: ENOSPC: no space left',
    'House\u00a0: Le fichier est endommagé et a été laissé tel quel\n' +
      'Techno\u00a0: La sauvegarde de Serato a échoué\u00a0: Le disque est plein.',
  ],
  ['What nobody has translated', 'What nobody has translated'],
])('%s is told in French as %s', (message, told) => expect(explainFailure(message, french)).toBe(told));

test('an English window shows the words of the main process, but not those of the system', () => {
  const message = "Serato's track list on /Volumes/Gig could not be updated: The file is damaged and was left as it is";
  expect(explainFailure(message, english)).toBe(message);
  expect(explainFailure('50 of 60 tracks were changed, 10 were not: database or disk is full', english)).toBe(
    '50 of 60 tracks were changed, 10 were not: The drive is full.',
  );
});
