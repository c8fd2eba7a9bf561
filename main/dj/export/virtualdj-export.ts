/*
 * Writes a playlist and its sections as VirtualDJ playlist files in the first library that is
 * found. The library is backed up before anything is written, then names are claimed and each part
 * is converted and handed to the playlist writer. The name of the whole serves twice, as its file
 * name and as the folder of the sections, so it has to be settled before the names inside can be
 * looked up. The same "MyLists" folder can be asked for without an export.
 */
import { join } from 'node:path';
import type { DjExportTrack } from '../../../common/dj-export';
import { errorOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { logger } from '../../logger';
import { sanitizePlaylistName, takenFileNames } from '../playlist-names';
import type { SystemPlaces } from '../system-places';
import { findLocations } from '../virtualdj/database-locations';
import { PLAYLIST_EXTENSION } from '../virtualdj/playlist-reader';
import { VirtualDJPlaylistWriter } from '../virtualdj/playlist-writer';
import { countOf, type ExportPlaylist, partsOf, shareOf, writeParts } from './export-job';

/** Makes a playlist of the whole in VirtualDJ's "MyLists", and a folder beside it with one of each section. */
export const exportToVirtualDJ: ExportPlaylist = async (request, report, { backups, places }) => {
  // Only the first location is used, also when there are several. An empty list leaves this
  // undefined, which is refused below.
  const [library] = await findLocations(places);
  if (!library) throw new Refusal('no-virtualdj');
  const reason = `Export of ${request.playlistName}`;
  const backup = await backups.ensureDailyBackupForApp('virtualdj', library.basePath, reason);
  if (backup.error) throw new Refusal('no-backup', { reason: backup });

  const parts = partsOf(request);
  const lists = join(library.basePath, 'MyLists');
  const wanted = sanitizePlaylistName(request.playlistName);
  const isWhole = request.includeParent !== false;
  // Without a playlist of the whole, the name is merely that of the folder. An existing folder may
  // then be used again, and the names already in it count as taken for the sections.
  const name = isWhole ? (await takenFileNames(lists, PLAYLIST_EXTENSION)).claim(wanted) : wanted;
  if (name !== wanted) logger.info(`VirtualDJ playlist name "${wanted}" already exists, using "${name}"`);
  const takenInside = await takenFileNames(join(lists, name), PLAYLIST_EXTENSION);
  const writer = new VirtualDJPlaylistWriter(library.basePath);

  const result = await writeParts(parts, 'playlists', async ({ section, tracks }, number) => {
    const sectionName = section && sanitizePlaylistName(section.name);
    const ownName = sectionName === undefined ? name : takenInside.claim(sectionName);
    const { start, width } = shareOf(parts, number);
    const percent = Math.round(start + width / 2);
    report({ stage: 'creating_playlist', percent, message: `Creating ${ownName}...`, childName: section?.name });
    // A section "Deep" of "Friday" lies at "MyLists/Friday/Deep", the whole at "MyLists/Friday",
    // each with the playlist ending added.
    const file = join(lists, ...(section ? [name] : []), `${ownName}${PLAYLIST_EXTENSION}`);
    const written = await writer.createPlaylist(file, ownName, tracks.map(toSong));
    // The writer reports a failure in its answer. Throwing it keeps a part without a file from
    // being returned as exported.
    if (!written.success) throw errorOf(written);
    // The whole is compared with the name first wanted, a section with its own cleaned name, as
    // the folder does not show in either.
    const isRenamed = ownName !== (sectionName ?? wanted);
    return { exported: tracks, playlistPath: file, ...(isRenamed && { resolvedName: ownName }) };
  });
  const created = result.childResults
    ? `${countOf(parts.length, 'VirtualDJ playlist')} with ${result.tracksExported} tracks total`
    : `${name}${PLAYLIST_EXTENSION} with ${result.tracksExported} tracks`;
  report({ stage: 'complete', percent: 100, message: `Created ${created}` });
  return { ...result, ...(backup.backupId && { backupId: backup.backupId }) };
};

/** Where the user's own playlists are, if VirtualDJ is there. */
export async function playlistFolder(places: SystemPlaces): Promise<string | undefined> {
  // Gives undefined when no library is found, where the export refuses.
  const [library] = await findLocations(places);
  return library && join(library.basePath, 'MyLists');
}

/**
 * Two fields change their names for the playlist writer, and the rest pass through as they are.
 * The old names are taken out, so no song carries both.
 */
const toSong = ({ filePath: path, duration: songLength, ...song }: DjExportTrack) => ({ ...song, path, songLength });
