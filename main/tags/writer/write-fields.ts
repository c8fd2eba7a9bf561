import { open } from 'node:fs/promises';
import { extname } from 'node:path';
import { Refusal } from '../../../common/refusal';
import { changeApeItems } from '../../files/formats/ape-tag';
import { changeAsfItems } from '../../files/formats/asf';
import { changeFlacComment } from '../../files/formats/flac';
import { changeId3Frames } from '../../files/formats/id3';
import { withoutCorruptFrames } from '../../files/formats/id3-frames';
import { changeOldTag, type OldTagTexts } from '../../files/formats/id3v1';
import { joinNames } from '../../files/formats/joined-names';
import { changeMp4Items, changeQuickTimeTexts, hasMp4Items } from '../../files/formats/mp4';
import { changeOggComment } from '../../files/formats/ogg';
import { readerOf } from '../../files/formats/read-at';
import { changeTextChunks } from '../../files/formats/text-chunks';
import { changeApeFields } from './ape-fields';
import { changeAsfFields } from './asf-fields';
import { type FieldTexts, WRITABLE_FIELDS, type WritableField } from './field-texts';
import { changeId3Fields } from './id3-fields';
import { changeMp4Fields, changeQuickTimeFields, QUICKTIME_FIELDS } from './mp4-fields';
import { changeVorbisFields } from './vorbis-fields';

interface TagFormat {
  /** What its files have a place for. */
  fields: readonly WritableField[];
  /** Changes a copy of the file. Reports the frames that had to go, since nobody can read them. */
  write(copy: string, fields: FieldTexts, onCorrupt: (names: string[]) => void): Promise<void>;
}

const allBut = (...missing: WritableField[]) => WRITABLE_FIELDS.filter((field) => !missing.includes(field));

const MP3: TagFormat = { fields: WRITABLE_FIELDS, write: writeAroundSound };
const FLAC: TagFormat = {
  fields: WRITABLE_FIELDS,
  async write(copy, fields, onCorrupt) {
    await changeFlacComment(copy, (entries) => changeVorbisFields(entries, fields));
    // Some programs put one in front, and what it says counts more for whoever reads it.
    if (await beginsWithId3(copy)) await writeId3(copy, fields, onCorrupt);
    await writeOldTag(copy, fields);
  },
};
const OGG: TagFormat = {
  fields: WRITABLE_FIELDS,
  write: (copy, fields) => changeOggComment(copy, (entries) => changeVorbisFields(entries, fields)),
};
const MP4: TagFormat = {
  fields: WRITABLE_FIELDS,
  write: (copy, fields) => changeMp4Items(copy, (items) => changeMp4Fields(items, fields)),
};
const QUICKTIME: TagFormat = {
  fields: QUICKTIME_FIELDS,
  write: (copy, fields) => changeQuickTimeTexts(copy, (items) => changeQuickTimeFields(items, fields)),
};
/** Some films have both, and programs read one or the other. */
const TAGGED_QUICKTIME: TagFormat = {
  fields: WRITABLE_FIELDS,
  async write(copy, fields, onCorrupt) {
    await MP4.write(copy, fields, onCorrupt);
    await QUICKTIME.write(copy, new Map([...fields].filter(([field]) => QUICKTIME_FIELDS.includes(field))), onCorrupt);
  },
};
const APE: TagFormat = {
  fields: allBut('rating'),
  write: (copy, fields) => changeApeItems(copy, (items) => changeApeFields(items, fields, true), { isAdded: true }),
};
const ASF: TagFormat = {
  fields: allBut('rating'),
  write: (copy, fields) => changeAsfItems(copy, (items) => changeAsfFields(items, fields)),
};

/** DJ programs keep the ratings of WAV and AAC files, and the comments of the latter, in their libraries only. */
const FORMATS: Record<string, TagFormat> = {
  '.mp3': MP3,
  '.aac': { fields: allBut('comment', 'rating'), write: writeAroundSound },
  '.aiff': { fields: WRITABLE_FIELDS, write: writeChunks },
  '.aif': { fields: WRITABLE_FIELDS, write: writeChunks },
  '.wav': { fields: allBut('rating'), write: writeChunks },
  '.flac': FLAC,
  '.ogg': OGG,
  '.m4a': MP4,
  '.alac': MP4,
  '.mp4': MP4,
  '.m4v': MP4,
  '.mov': MP4,
  '.ape': APE,
  '.mpc': APE,
  '.wma': ASF,
  '.wmv': ASF,
};

/** How the tags of a file are written. Fails for a format whose tags cannot be. */
export async function findFormat(path: string): Promise<TagFormat> {
  const extension = extname(path).toLowerCase();
  const format = FORMATS[extension];
  if (!format) throw new Refusal('tags-fixed', { kind: extension });
  if (format !== MP4 || !(await isQuickTime(path))) return format;
  return (await hasMp4Items(path)) ? TAGGED_QUICKTIME : QUICKTIME;
}

async function isQuickTime(path: string): Promise<boolean> {
  const start = await startOf(path);
  return start.slice(4, 8) !== 'ftyp' || start.slice(8) === 'qt  ';
}

const beginsWithId3 = async (path: string) => (await startOf(path)).startsWith('ID3');

async function startOf(path: string): Promise<string> {
  const file = await open(path);
  try {
    return (await readerOf(file)(0, 12)).toString('latin1');
  } finally {
    await file.close();
  }
}

async function writeId3(copy: string, fields: FieldTexts, onCorrupt: (names: string[]) => void): Promise<void> {
  await changeId3Frames(copy, (tag) => {
    const { frames, corrupt } = withoutCorruptFrames(tag.frames);
    if (corrupt.length > 0) onCorrupt(corrupt);
    return changeId3Fields({ ...tag, frames }, fields);
  });
}

/** Some files have further tags behind the sound, which other programs read first or last. */
async function writeAroundSound(copy: string, fields: FieldTexts, onCorrupt: (names: string[]) => void): Promise<void> {
  await writeId3(copy, fields, onCorrupt);
  await changeApeItems(copy, (items) => changeApeFields(items, fields, false));
  await writeOldTag(copy, fields);
}

async function writeOldTag(copy: string, fields: FieldTexts): Promise<void> {
  const texts = [...fields].map(([field, texts]) => [field, joinNames(texts)]);
  await changeOldTag(copy, Object.fromEntries(texts) as OldTagTexts);
}

/** The names of the texts that WAV files can have beside their tag, and AIFF files. */
const CHUNK_NAMES: Partial<Record<WritableField, string[]>> = {
  title: ['INAM', 'NAME'],
  artist: ['IART', 'AUTH'],
  album: ['IPRD'],
  year: ['ICRD'],
  genre: ['IGNR'],
  comment: ['ICMT', 'ANNO'],
  trackNumber: ['ITRK', 'IPRT'],
};

async function writeChunks(copy: string, fields: FieldTexts, onCorrupt: (names: string[]) => void): Promise<void> {
  await writeId3(copy, fields, onCorrupt);
  const texts = [...fields].flatMap(([field, texts]) =>
    (CHUNK_NAMES[field] ?? []).map((name) => [name, joinNames(texts)] as const),
  );
  await changeTextChunks(copy, new Map(texts));
}
