/*
 * Turns an export request into M3U text on disk. Without child crates the save path is the file
 * itself; with them it is a folder that gets one file for each part, under names that are claimed
 * against the files already there. Both branches check the path before they write, and share one
 * closure that leaves out unlistable tracks and returns them as a warning. Each part reports its
 * progress before its file is written, and 'complete' follows once writeParts has returned.
 */
import { stat } from 'node:fs/promises';
import { extname, isAbsolute, join } from 'node:path';
import type { DjExportTrack } from '../../../common/dj-export';
import { type PlainReasonKey, Refusal } from '../../../common/refusal';
import { unlessSilent } from '../../files/drive-calls';
import { editFile } from '../../files/edit-file';
import { sanitizePlaylistName, takenFileNames } from '../playlist-names';
import {
  countOf,
  type ExportPlaylist,
  partsOf,
  shareOf,
  unlessWholeFails,
  warningAbout,
  writeParts,
} from './export-job';
import { buildM3UContent } from './m3u';

/** Writes playlist files that most players read: one that the user has named, or with sections several into a folder. */
export const exportToM3U: ExportPlaylist = async (request, report) => {
  const { m3uSavePath, playlistName, childCrates = [] } = request;
  if (!m3uSavePath) throw new Refusal('no-save-path');
  const write = async (path: string, name: string, tracks: readonly DjExportTrack[]) => {
    // The format gives a path one line of its own, so a path with a line break in it cannot be
    // listed without breaking the entries around it.
    const listed = tracks.filter(isOneLine);
    await unlessSilent([path], () => editFile(path, () => Buffer.from(buildM3UContent(name, listed))));
    const others = tracks.filter((track) => !isOneLine(track));
    return { exported: listed, playlistPath: path, warnings: warningAbout(others, 'tracks-of-two-lines') };
  };
  const parts = partsOf(request);
  if (childCrates.length === 0) {
    const problem = validateM3USavePath(m3uSavePath);
    if (problem) throw new Refusal(problem);
    const result = await writeParts(parts, 'M3U files', ({ tracks }) => {
      report({ stage: 'creating_playlist', percent: 50, message: 'Generating M3U file...' });
      return write(m3uSavePath, playlistName, tracks);
    });
    const message = `Saved ${playlistName}.m3u with ${result.tracksExported} tracks`;
    report({ stage: 'complete', percent: 100, message });
    return result;
  }

  // The folder has to exist already: a missing one is refused here and not created.
  const problem = await validateM3UFolderPath(m3uSavePath);
  if (problem) throw new Refusal(problem);
  const taken = await takenFileNames(m3uSavePath, '.m3u');
  const wanted = sanitizePlaylistName(playlistName);
  // When the request leaves out the parent, this name only begins the names of the section files,
  // so it need not be free itself. The full name of each section is claimed below.
  const name = request.includeParent === false ? wanted : taken.claim(wanted);
  const result = await writeParts(parts, 'M3U files', async (part, number) => {
    const { section, tracks } = part;
    const sectionName = section && `${name} - ${sanitizePlaylistName(section.name)}`;
    const fileName = sectionName === undefined ? name : taken.claim(sectionName);
    const { start, width } = shareOf(parts, number);
    // Half of the part's share counts as done while its file is written: a share that starts at 50
    // and is 25 wide reports 63.
    const percent = Math.round(start + width / 2);
    report({ stage: 'creating_playlist', percent, message: `Writing ${fileName}.m3u...`, childName: section?.name });
    const writing = write(join(m3uSavePath, `${fileName}.m3u`), section?.name ?? playlistName, tracks);
    const written = await unlessWholeFails('M3U', part, writing);
    // A section is compared with the name built on the prefix already claimed. If "House" had to
    // give way to another name, its sections do not count as renamed for that alone.
    return { ...written, ...(fileName !== (sectionName ?? wanted) && { resolvedName: fileName }) };
  });
  // A result without childResults counts as no failure. With four parts and one failed child, the
  // message speaks of three files.
  const failed = result.childResults?.filter(({ success }) => !success).length ?? 0;
  const message = `Saved ${countOf(parts.length - failed, '.m3u file')} to ${m3uSavePath}`;
  report({ stage: 'complete', percent: 100, message });
  return result;
};

/** The second line of a file's name would be another file. */
const isOneLine = ({ filePath }: DjExportTrack) => !/[\r\n]/.test(filePath);

/** Answers what is wrong with it, if anything. */
function validateM3USavePath(path: string): PlainReasonKey | undefined {
  if (!isAbsolute(path)) return 'relative-save-path';
  // The ending is compared in lower case, so "SET.M3U8" passes, while a path without an ending is
  // refused.
  const isPlaylist = ['.m3u', '.m3u8'].includes(extname(path).toLowerCase());
  return isPlaylist ? undefined : 'no-playlist-name';
}

async function validateM3UFolderPath(path: string): Promise<PlainReasonKey | undefined> {
  if (!isAbsolute(path)) return 'relative-folder';
  // Whatever makes stat fail, a lack of permission included, is answered as 'folder-gone'. A path
  // that exists but is a file gets 'no-folder' instead.
  const status = await stat(path).catch(() => undefined);
  if (!status) return 'folder-gone';
  return status.isDirectory() ? undefined : 'no-folder';
}
