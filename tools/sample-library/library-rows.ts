/*
 * Fills the library's tables from tracks and folders that are already made up: volumes and folders
 * first, then tracks, then what hangs on them. Waveforms update track rows, so those must be there
 * before. Tag changes and waveforms draw from one shared Chance; swapping them or adding a draw
 * changes all that is drawn afterwards.
 */
import type { Database } from 'better-sqlite3';
import { deletedFiles, folders, tracks, trackWaveforms, volumes } from '../../main/database/tables/library';
import { metadataChangeLog } from '../../main/database/tables/tag-changes';
import type { Chance } from './chance';
import { DAY_MS, type MusicFolder, NEWEST, type SampleTrack } from './collection';
import { writeRows } from './write-rows';

const READ_AT = new Date(NEWEST + DAY_MS);
const WAVEFORM_VERSION = 20_260_710;
/**
 * Room for the five floats, of four bytes each, that writeWaveforms puts in front of the bands.
 */
const WAVEFORM_HEADER_BYTES = 20;
/** For each of the three bands. */
const WAVEFORM_BINS = 10_000;

export function writeLibrary(connection: Database, chance: Chance, musicFolders: MusicFolder[], all: SampleTrack[]) {
  writeFolders(connection, musicFolders);
  writeRows(
    connection,
    tracks,
    all.map(({ id, filePath, tags, folderId, place, addedAt }) => ({
      id,
      filePath,
      isVideo: false,
      tags,
      folderId,
      scannedAt: READ_AT,
      isMissing: place === 'missing',
      isDeleted: place === 'deleted',
      createdAt: addedAt,
      fileModifiedAt: addedAt,
    })),
  );
  // A row here depends on deletedPath alone, while isDeleted above follows place.
  writeRows(
    connection,
    deletedFiles,
    all.flatMap(({ id, filePath, deletedPath }) =>
      deletedPath
        ? [{ trackId: id, originalPath: filePath, deletedPath, deletionSource: 'my_music', deletedAt: READ_AT }]
        : [],
    ),
  );
  writeTagChanges(connection, chance, all);
  writeWaveforms(connection, chance, all);
}

function writeFolders(connection: Database, musicFolders: MusicFolder[]): void {
  const seen = { volumeType: 'local', lastSeenAt: READ_AT } as const;
  writeRows(connection, volumes, [
    { id: 1, mountPath: '/', volumeName: '/', isOnline: true, ...seen },
    { id: 2, mountPath: '/media/dj/TOUR DRIVE', volumeName: 'TOUR DRIVE', isOnline: false, ...seen },
  ]);
  writeRows(
    connection,
    folders,
    musicFolders.map(({ id, path, isConnected }) => ({ id, path, volumeId: isConnected ? 1 : 2 })),
  );
}

function writeTagChanges(connection: Database, chance: Chance, all: SampleTrack[]): void {
  // A track without a genre uses up no draw, as the test stops before it. About a tenth of the
  // others are taken, and batches count these alone: the first 40 are sample-0, the next 40
  // sample-1.
  const changed = all.filter(({ tags }) => tags.genre && chance.happens(0.1));
  writeRows(
    connection,
    metadataChangeLog,
    changed.map(({ id, filePath, tags }, index) => ({
      trackId: id,
      filePath,
      field: 'genre',
      oldValue: null,
      newValue: JSON.stringify(tags.genre),
      // A clean-up takes many tracks at once.
      batchId: `sample-${Math.floor(index / 40)}`,
      source: 'manual',
      fileWriteStatus: 'written',
      createdAt: new Date(NEWEST - chance.whole(0, 700) * DAY_MS),
    })),
  );
}

/** Some tracks have been looked at in the player: their rows are eighty times as long as the others. */
function writeWaveforms(connection: Database, chance: Chance, all: SampleTrack[]): void {
  const save = connection.prepare(
    `UPDATE tracks SET waveformData = ?, waveformVersion = ? WHERE "${trackWaveforms.id.name}" = ?`,
  );
  // One buffer of 20 + 30,000 bytes serves all tracks. The bands are drawn once, so every stored
  // waveform has the same ones.
  const waveform = Buffer.alloc(WAVEFORM_HEADER_BYTES + 3 * WAVEFORM_BINS);
  for (let at = WAVEFORM_HEADER_BYTES; at < waveform.length; at++) waveform[at] = chance.whole(20, 220);
  for (const { id, tags } of all) {
    if (!chance.happens(0.03)) continue;
    // Only the header is written anew for each track, at bytes 0, 4, 8, 12 and 16. An unknown
    // duration or tempo becomes 0. The buffer can be used again because run has stored it by the
    // time it returns.
    [44_100, tags.duration ?? 0, 0.05, tags.bpm ?? 0, 0.9].forEach((value, index) => {
      waveform.writeFloatLE(value, index * 4);
    });
    save.run(waveform, WAVEFORM_VERSION, id);
  }
}
