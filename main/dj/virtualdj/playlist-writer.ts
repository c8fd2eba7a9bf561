import { mkdir } from 'node:fs/promises';
import { basename, dirname, relative, sep } from 'node:path';
import { type Failure, failureOf, toldAs } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { editFile } from '../../files/edit-file';
import { exists } from '../../files/not-found';
import { fileKey, isWithin } from '../../files/paths';
import { logger } from '../../logger';
import { VirtualDJBackupService } from '../backup/virtualdj-backup-service';
import { isSong, songsOf } from './playlist-reader';
import { resolveStoredPath } from './stored-path';
import { decodeBytes, encodeText } from './stray-bytes';
import { emptyElement } from './write-song';
import {
  applyEdits,
  attributeEdit,
  attributesOf,
  escapeXmlAttribute,
  isWhole,
  parseXml,
  removal,
  type TextEdit,
  type XmlElement,
} from './xml';

/** A song as it is added to a playlist. */
interface VirtualDJPlaylistSong {
  path: string;
  fileSize?: number;
  /** In seconds. */
  songLength?: number;
  bpm?: number;
  key?: string;
  artist?: string;
  title?: string;
  remix?: string;
}

type VirtualDJPlaylistChange =
  /** Adds a song at the end, unless the playlist has it. */
  | { add: VirtualDJPlaylistSong }
  /** Takes out every entry of a track. */
  | { remove: string }
  /** Puts another track in the place of each. When the playlist has that already, the old ones only go. */
  | { replace: string; by: VirtualDJPlaylistSong };

interface PlaylistWriteResult extends Partial<Failure> {
  success: boolean;
  /** The backup that was made before the change. */
  backupId?: string;
}

interface PlaylistChangeResult extends PlaylistWriteResult {
  /** How many entries each change concerned: 0 for a track that is not there, or that is there already. */
  counts: number[];
}

interface Playlist {
  /** The root of the drive, where the VirtualDJ folder lies in it. */
  drive: string;
  text: string;
  root: XmlElement;
  songs: XmlElement[];
}

interface PlaylistChange {
  file: string;
  /** Why there is a backup. */
  reason: string;
  skipBackup: boolean;
  /** Each gets what the last one left. */
  edits: ((playlist: Playlist) => TextEdit[])[];
  /** How the log tells of it. */
  done: string;
  failed: string;
}

/**
 * Changes playlists of one VirtualDJ folder, after a backup of it. Who has seen to the day's backup skips that: many
 * changes would otherwise push out the backups from before the first.
 */
export class VirtualDJPlaylistWriter {
  readonly #folder: string;
  readonly #backups: Pick<VirtualDJBackupService, 'createBackup'>;

  constructor(virtualDjFolder: string, backups?: Pick<VirtualDJBackupService, 'createBackup'>) {
    this.#folder = virtualDjFolder;
    this.#backups = backups ?? new VirtualDJBackupService();
  }

  /** Makes any number of changes with one reading and one writing of the playlist. */
  async changePlaylist(
    file: string,
    changes: readonly VirtualDJPlaylistChange[],
    skipBackup = false,
  ): Promise<PlaylistChangeResult> {
    const counts: number[] = [];
    const result = await this.#change({
      file,
      skipBackup,
      reason: `Update ${basename(file)}`,
      edits: changes.map((change) => (playlist) => {
        const edits = this.#editsFor(change, playlist);
        counts.push(edits.length);
        return edits.flat();
      }),
      done: `${changes.length} change(s)`,
      failed: 'VirtualDJ playlist update failed:',
    });
    return { ...result, counts };
  }

  /** Puts one track in the place of another, wherever the playlist has that. */
  updateTrackPath(file: string, oldPath: string, newPath: string, skipBackup = false): Promise<PlaylistWriteResult> {
    const [before, after] = [basename(oldPath), basename(newPath)];
    return this.#change({
      file,
      skipBackup,
      reason: `Update track path in ${basename(file)}: ${before} -> ${after}`,
      edits: [(playlist) => entriesOf(playlist, oldPath).map((song) => replacement(playlist, song, newPath))],
      done: `replaced "${before}" with "${after}"`,
      failed: 'VirtualDJ playlist update failed:',
    });
  }

  /** Takes out the first entry of a track. */
  removeTrack(file: string, path: string, skipBackup = false): Promise<PlaylistWriteResult> {
    return this.#change({
      file,
      skipBackup,
      reason: `Remove track from ${basename(file)}: ${basename(path)}`,
      edits: [(playlist) => [removal(playlist.text, entriesOf(playlist, path)[0] as XmlElement)]],
      done: `removed "${basename(path)}"`,
      failed: 'VirtualDJ track removal failed:',
    });
  }

  /** Adds a song before the one at a position from 0, or at the end. */
  addTrack(
    file: string,
    song: VirtualDJPlaylistSong,
    position = Number.POSITIVE_INFINITY,
    skipBackup = false,
  ): Promise<PlaylistWriteResult> {
    const element = this.buildSongElement(song);
    return this.#change({
      file,
      skipBackup,
      reason: `Add track to ${basename(file)}: ${basename(song.path)}`,
      edits: [
        ({ root, songs }) => {
          if (position >= songs.length) return [insertion(root.contentEnd, `${element}\n`)];
          return [insertion(songs[position - 1]?.end ?? root.contentStart, `\n${element}`)];
        },
      ],
      done: `added "${basename(song.path)}"`,
      failed: 'VirtualDJ add track failed:',
    });
  }

  /** Writes a new playlist, or one in the place of another. */
  async createPlaylist(
    file: string,
    name: string,
    songs: readonly VirtualDJPlaylistSong[] = [],
  ): Promise<PlaylistWriteResult> {
    const lines = [
      '<?xml version="1.0" encoding="UTF-8"?>',
      `<VirtualFolder Name="${escapeXmlAttribute(name)}">`,
      ...songs.map((song) => this.buildSongElement(song)),
      '</VirtualFolder>',
    ];
    try {
      await makeFolders(this.#folder, dirname(file));
      await editFile(file, () => Buffer.from(lines.join('\n')));
      logger.info(`VirtualDJ playlist created: ${file}`);
      return { success: true };
    } catch (error) {
      logger.error('VirtualDJ playlist creation failed:', error);
      return { success: false, ...failureOf(error) };
    }
  }

  buildSongElement(song: VirtualDJPlaylistSong): string {
    return ` ${emptyElement('song', { path: song.path, ...factsOf(song) })}`;
  }

  /** For each entry that is concerned, what changes in it. */
  #editsFor(change: VirtualDJPlaylistChange, playlist: Playlist): TextEdit[][] {
    if ('add' in change) {
      if (findEntries(playlist, change.add.path).length > 0) return [];
      return [[insertion(playlist.root.contentEnd, `${this.buildSongElement(change.add)}\n`)]];
    }
    if ('remove' in change) return findEntries(playlist, change.remove).map((song) => [removal(playlist.text, song)]);
    const { replace, by } = change;
    if (findEntries(playlist, by.path).length > 0) return this.#editsFor({ remove: replace }, playlist);
    return findEntries(playlist, replace).map((song) => [
      replacement(playlist, song, by.path),
      ...Object.entries(factsOf(by)).map(([name, value]) => attributeEdit(song, name, value)),
    ]);
  }

  async #change({ file, reason, skipBackup, edits, done, failed }: PlaylistChange): Promise<PlaylistWriteResult> {
    let backupId: string | undefined;
    try {
      if (!skipBackup) {
        const backup = await this.#backups.createBackup(this.#folder, reason);
        if (!backup.success) throw new Refusal('no-backup', { reason: backup });
        backupId = backup.backupId;
      }
      await editFile(file, (content) => {
        if (!content) throw new Refusal('playlist-gone', { path: file });
        const before = decodeBytes(content);
        const drive = dirname(this.#folder);
        const after = edits.reduce((text, edit) => applyEdits(text, edit({ ...parsePlaylist(text), drive })), before);
        return after === before ? undefined : encodeText(after);
      });
      logger.info(`VirtualDJ playlist updated: ${basename(file)} - ${done}`);
      return { success: true, backupId };
    } catch (error) {
      logger.error(failed, error);
      return { success: false, backupId, ...failureOf(error) };
    }
  }
}

/** The outer folder is not made. On a drive that was pulled, the playlist would lie hidden when it returns. */
async function makeFolders(outer: string, folder: string): Promise<void> {
  if (folder === outer || (await exists(folder))) return;
  await makeFolders(outer, dirname(folder));
  await mkdir(folder);
}

/** What a playlist says of a song beside its path. */
function factsOf({ fileSize = 0, songLength, bpm, key, artist, title, remix }: VirtualDJPlaylistSong) {
  const size = String(fileSize);
  return { size, songlength: songLength?.toFixed(6), bpm: bpm?.toFixed(6), key, artist, title, remix };
}

const insertion = (place: number, text: string): TextEdit => ({ start: place, end: place, text });

const damagedSong = () => toldAs('left-damaged', 'Malformed song element in playlist');

/** Fails when the file is damaged: an edit would make that worse. A damaged song only keeps itself from being edited. */
function parsePlaylist(text: string): Omit<Playlist, 'drive'> {
  const root = parseXml(text).find(({ name }) => /^(virtual)?folder$/i.test(name));
  if (!root) throw new Refusal('playlist-damaged', { details: 'missing root element' });
  if (!root.isClosed || root.contentEnd === root.end)
    throw new Refusal('playlist-damaged', { details: 'missing closing tag' });
  if (!root.children.every((child) => isSong(child) || isWhole(child))) throw damagedSong();
  return { text, root, songs: songsOf(root) };
}

/** The entries of a track, however its path is spelled. */
function findEntries({ songs, drive }: Playlist, path: string): XmlElement[] {
  const key = fileKey(path);
  const found = songs.filter((song) => fileKey(resolveStoredPath(storedPath(song), drive)) === key);
  if (!found.every(isWhole)) throw damagedSong();
  return found;
}

/** Names another file in the entry, from the drive's root where the old one was named so. */
function replacement({ drive }: Playlist, song: XmlElement, path: string): TextEdit {
  const isFromRoot = resolveStoredPath(storedPath(song), drive) !== storedPath(song) && isWithin(drive, path);
  return attributeEdit(song, 'path', isFromRoot ? `\\${relative(drive, path).split(sep).join('\\')}` : path);
}

const storedPath = (song: XmlElement) => attributesOf(song).get('path') ?? '';

/** Fails when the playlist does not have the track. */
function entriesOf(playlist: Playlist, path: string): XmlElement[] {
  const entries = findEntries(playlist, path);
  if (entries.length === 0) throw new Refusal('playlist-without-track', { path });
  return entries;
}
