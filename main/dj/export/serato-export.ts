/*
 * Writes a playlist and its sections as Serato crates on the volumes that hold their songs, then
 * enters those songs in each volume's database. The order matters: volumes are found, drives
 * checked and libraries backed up before names are claimed and the first crate is written. Crate
 * names are claimed across the volumes together, so that a crate is called the same on each of
 * them. A volume that fails becomes a warning as long as another one took the crate, and so does a
 * database that cannot be changed.
 */
import { basename, join } from 'node:path';
import type { DjExportTrack } from '../../../common/dj-export';
import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { unlessSilent } from '../../files/drive-calls';
import { logger } from '../../logger';
import type { SeratoVolumeInfo } from '../detection/serato-volumes';
import { sanitizeCrateName, TakenNames } from '../playlist-names';
import { SeratoCrateReader } from '../serato/crate-reader';
import { crateFileName, SeratoCrateWriter } from '../serato/crate-writer';
import { SeratoDatabaseWriter } from '../serato/database-writer';
import { seratoSqlitePath, seratoSubcratesPath } from '../serato/serato-folders';
import { SeratoSqliteWriter } from '../serato/sqlite-writer';
import type { SystemPlaces } from '../system-places';
import { findSeratoVolumesFor, groupTracksByVolume } from '../tracks-by-volume';
import {
  countOf,
  type ExportPlaylist,
  partsOf,
  shareOf,
  uniqueTracks,
  unlessWholeFails,
  type WrittenPart,
  warningAbout,
  writeParts,
} from './export-job';

/** Makes a crate of the playlist and one of each section within it, on every drive that has some of their tracks. */
export const exportToSerato: ExportPlaylist = async (request, report, collaborators) => {
  const { detector, backups, drives, places } = collaborators;
  const parts = partsOf(request);
  // A song that lies in several sections counts once here, so it is entered only once in the
  // database of its volume.
  const all = uniqueTracks(parts.flatMap(({ tracks }) => tracks));
  const paths = all.map(({ filePath }) => filePath);
  const volumes = await findSeratoVolumesFor(paths, detector, places);
  if (volumes.length === 0) throw new Refusal('no-serato');
  const { groups } = groupTracksByVolume(all, volumes);
  // Two sticks can have one name: the other one may have other songs under the same paths.
  for (const volume of groups.keys())
    if (await drives.isReplaced(volume)) throw new Refusal('drive-away', { path: volume });
  let backupId: string | undefined;
  // This loop ends before any crate is written, so one volume without a backup stops the export
  // while the crates on the others are still as they were.
  for (const volume of groups.keys()) {
    const backup = await backups.ensureDailyBackupForApp('serato', volume, `Export of ${request.playlistName}`);
    if (backup.error) throw new Refusal('no-backup', { reason: backup });
    // The result has room for one id, so the first one found stays, however many volumes were
    // backed up.
    backupId ??= backup.backupId;
  }

  // "%%" separates the levels of a crate's path. Each level is cleaned by itself and the separator
  // put back, so "Sets%%2024" stays two levels.
  const outer = request.parentCrate?.split('%%').map(sanitizeCrateName).join('%%');
  const wanted = sanitizeCrateName(request.playlistName);
  // The sections are placed below this name, so claiming it also keeps them out of a crate that
  // was there before.
  const name = (await takenCrateNames(volumes, outer, places)).claim(wanted);
  if (name !== wanted) logger.info(`Serato crate name "${wanted}" already exists, using "${name}"`);
  // With the outer crate "Sets" and the name "Friday" this is "Sets%%Friday". The sections have it
  // as their parent, while the crate of the whole lies one level higher, in the outer one.
  const inner = outer ? `${outer}%%${name}` : name;
  const takenInside = await takenCrateNames(volumes, inner, places);

  const result = await writeParts(parts, 'crates', async (part, number) => {
    const { section, tracks } = part;
    const crate = section
      ? { name: takenInside.claim(sanitizeCrateName(section.name)), parent: inner }
      : { name, parent: outer };
    const { start, width } = shareOf(parts, number);
    // Called before a volume is written. With a share that starts at 50 and is 25 wide, the first
    // of two volumes reports 63 and the second 75, so the share is already full while the last
    // volume is being written.
    const reportVolume = (place: number, count: number) => {
      const what = section ? `"${section.name}"` : 'crate';
      const percent = start + Math.round((place / count) * width);
      const message = `Writing ${what} on volume ${place}/${count}...`;
      report({ stage: 'creating_playlist', percent, message, childName: section?.name });
    };
    const writing = unlessSilent([...groups.keys()], () => writeCrate(crate, tracks, volumes, places, reportVolume));
    const written = await unlessWholeFails('crate', part, writing);
    // Only sections are marked here. A new name for the whole is put on the final result at the
    // end.
    const isRenamed = section && crate.name !== sanitizeCrateName(section.name);
    return { ...written, ...(isRenamed && { resolvedName: crate.name }) };
  });
  // The crates exist by now, so a database that fails only adds a warning and the loop goes on
  // with the next volume. The groups come from the whole request, so songs whose crate could not
  // be written are entered as well.
  for (const [volume, tracks] of groups) {
    const changes = tracks.map((track) => ({ ensure: { filePath: track.filePath, tags: tagsOf(track) } }));
    try {
      await unlessSilent([volume], () => new SeratoDatabaseWriter(volume, places).changeTracks(changes));
    } catch (error) {
      result.warnings.push(failureOf(new Refusal('database-v2', { path: volume, reason: error as Error })));
    }
  }
  const created = result.childResults
    ? `${countOf(parts.length, 'Serato crate')} with ${result.tracksExported} tracks total`
    : `${name} with ${result.tracksExported} tracks`;
  report({ stage: 'complete', percent: 100, message: `Created ${created}` });
  return { ...result, ...(name !== wanted && { resolvedName: name }), ...(backupId && { backupId }) };
};

/**
 * Writes one crate under the same name on each volume that has some of the tracks. Failures are
 * gathered while the loop runs, and only decide at its end whether the part fails or succeeds with
 * warnings.
 */
async function writeCrate(
  { name, parent }: { name: string; parent: string | undefined },
  tracks: readonly DjExportTrack[],
  volumes: readonly SeratoVolumeInfo[],
  places: SystemPlaces,
  onVolume: (place: number, count: number) => void,
): Promise<WrittenPart> {
  // The tracks are grouped anew because a part may touch fewer volumes than the whole export. A
  // song listed twice within the part goes into the crate once.
  const { groups, unmatched } = groupTracksByVolume(uniqueTracks(tracks), volumes);
  const files: string[] = [];
  const errors: Failure[] = [];
  const exported: DjExportTrack[] = [];
  for (const [index, [volume, group]] of [...groups].entries()) {
    onVolume(index + 1, groups.size);
    const paths = group.map(({ filePath }) => filePath);
    const written = await new SeratoCrateWriter(volume, undefined, places).createCrate(name, paths, parent);
    // The writer answers with a failure here, which lets the loop go on to the next volume. Only
    // groups that were written count as exported.
    if (written.success) {
      files.push(join(seratoSubcratesPath(volume), crateFileName(name, parent)));
      exported.push(...group);
    } else errors.push(failureOf(new Refusal('about', { name: volume, reason: written })));
  }
  // The first file written stands for them all. With two volumes of which the first fails, it is
  // the second one's file, and the warning below counts one crate.
  const [playlistPath] = files;
  // No file at all has two causes: writing failed on the volumes tried, or none of the tracks lies
  // on a volume with a library, in which case there are no errors to name.
  if (!playlistPath)
    throw errors.length > 0 ? new Refusal('several', { reasons: errors }) : new Refusal('no-tracks-there');
  const warnings = warningAbout(unmatched, 'tracks-skipped');
  if (errors.length > 0)
    warnings.push(failureOf(new Refusal('crates-not-written', { count: errors.length, reason: errors })));
  return { exported, playlistPath, warnings };
}

/** The names of the crates that lie in another one, or at the top, on any drive. */
export async function takenCrateNames(
  volumes: readonly SeratoVolumeInfo[],
  parent: string | undefined,
  places: SystemPlaces,
): Promise<TakenNames> {
  const taken = new TakenNames();
  // At the top this is empty, and since every name starts with an empty text, no crate file is
  // passed over.
  const start = parent ? `${parent}%%` : '';
  for (const { seratoDir } of volumes) {
    const crates = new SeratoCrateReader(seratoDir);
    const files = (await crates.exists()) ? await crates.findCrateFiles() : [];
    for (const file of files) {
      // For the parent "Sets", the file "Sets%%Friday%%Deep.crate" loses its beginning and ending,
      // and of "Friday%%Deep" only the first level, "Friday", is taken.
      const name = basename(file, '.crate');
      // Serato shows "House" also when there is nothing but "House%%Deep".
      if (name.startsWith(start)) taken.add(name.slice(start.length).split('%%', 1).join());
    }
  }
  // This library is found through the system places and not through a volume, so it is asked once,
  // after the loop. Its names are added only for the top level.
  const library = new SeratoSqliteWriter(seratoSqlitePath(places), places);
  // Newer versions keep their crates there as well.
  if (!parent && (await library.exists())) for (const name of await library.getCrateNames()) taken.add(name);
  return taken;
}

/**
 * The database writer takes the artists as a list. A missing or empty artist becomes undefined and
 * not a list with an empty name in it.
 */
function tagsOf({ title, artist, bpm, key, duration, fileSize }: DjExportTrack) {
  return { title, artist: artist ? [artist] : undefined, bpm, key, duration, fileSize };
}
