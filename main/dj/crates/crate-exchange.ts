import { basename, dirname, join } from 'node:path';
import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { exists } from '../../files/not-found';
import { extractVirtualDJBasePath } from '../backup/backup-coordinator';
import { crateFileName } from '../serato/crate-writer';
import { SeratoDatabaseWriter } from '../serato/database-writer';
import { seratoSubcratesPath } from '../serato/serato-folders';
import type { SystemPlaces } from '../system-places';
import type { CrateChange, CrateFiles, CrateTrack } from './crate-files';
import type { SeratoCratePlaces } from './crate-places';
import { extractVolumePath, type StoredCrate } from './crate-repository';

/** A crate whose file the application can change. */
export type WritableCrate = StoredCrate & { djAppSlug: 'serato' | 'virtualdj' };

interface ExchangeResult {
  /** Whether the crate listed the track that leaves. */
  wasListed: boolean;
  /** The arriving tracks that the crate lists now. */
  arrived: CrateTrack[];
  problems: Failure[];
}

interface NewCrate {
  /** The crate's file on the first drive. */
  sourceFilePath: string;
  arrived: CrateTrack[];
  problems: Failure[];
}

const notAdded = ({ filePath }: CrateTrack, reason: unknown) =>
  failureOf(new Refusal('not-added', { name: basename(filePath), reason: failureOf(reason) }));

/** Takes one track out of crates and puts others in: in the programs' own files, not in the library. */
export class CrateExchange {
  readonly leaving: CrateTrack;
  readonly #files: CrateFiles;
  readonly #cratePlaces: SeratoCratePlaces;
  /** What came into the crates of each changed Serato library, by the folder that holds it. */
  readonly #arrivals = new Map<string, CrateTrack[]>();

  constructor(leaving: CrateTrack, files: CrateFiles, cratePlaces: SeratoCratePlaces) {
    this.leaving = leaving;
    this.#files = files;
    this.#cratePlaces = cratePlaces;
  }

  /** The files that can list the leaving track, as far as they are there. The library knows only one of each crate. */
  async filesOf(crate: WritableCrate): Promise<string[]> {
    const files: string[] = [];
    for (const file of this.#possibleFiles(crate)) if (await this.#files.isThere(file)) files.push(file);
    return files;
  }

  #possibleFiles(crate: WritableCrate): Set<string> {
    return new Set([...this.#filesFor(this.leaving, crate), crate.sourceFilePath]);
  }

  /** Whether its program has deleted it. A library that is away says nothing about its crates. */
  async #isDeleted(crate: WritableCrate): Promise<boolean> {
    const folderOf = crate.djAppSlug === 'serato' ? dirname : extractVirtualDJBasePath;
    for (const file of this.#possibleFiles(crate)) if (!(await this.#files.isThere(folderOf(file)))) return false;
    return true;
  }

  /**
   * The first arriving track comes to stand where the other stood, since DJs put their crates in order. The others go to
   * the end. With `onlyInItsPlace`, none comes into a crate that did not list the leaving one. Rejects when none of them
   * can come: the crate then goes on to name the old one, which the DJ program shows as missing.
   */
  async exchange(
    crate: WritableCrate,
    arriving: readonly CrateTrack[],
    onlyInItsPlace: boolean,
  ): Promise<ExchangeResult> {
    const files = await this.filesOf(crate);
    if (files.length === 0) {
      const hasNothingToDo = onlyInItsPlace || arriving.length === 0;
      if (hasNothingToDo && (await this.#isDeleted(crate))) return { wasListed: true, arrived: [], problems: [] };
      throw new Refusal('crate-file-away', { reason: crate.sourceFilePath });
    }
    const listing = await this.#findListing(files, crate);
    if (onlyInItsPlace && listing.length === 0) return { wasListed: false, arrived: [], problems: [] };
    const problems: Failure[] = [];
    const here = arriving.filter((track) => this.#filesFor(track, crate).some((file) => listing.includes(file)));
    const elsewhere = arriving.filter((track) => !here.includes(track));
    // First, so that the crate is not without its song when one of them cannot be added or the power fails in between.
    const addedElsewhere = await this.#addAll(elsewhere, crate, problems);
    if (problems.length > 0 && here.length + addedElsewhere.length === 0)
      throw new Refusal('several', { reasons: problems });
    const inItsPlace = new Set<CrateTrack>();
    let wasListed = false;
    for (const file of listing) {
      const by = here.find((track) => this.#filesFor(track, crate).includes(file));
      const change = by ? { replace: this.leaving, by } : { remove: this.leaving };
      if (!(await this.#change(crate, file, change))) continue;
      wasListed = true;
      if (by) inItsPlace.add(by);
    }
    if (onlyInItsPlace && !wasListed) return { wasListed, arrived: [], problems };
    const others = here.filter((track) => !inItsPlace.has(track));
    const added = await this.#addAll(others, crate, problems);
    return { wasListed, arrived: [...inItsPlace, ...added, ...addedElsewhere], problems };
  }

  /**
   * Makes a new Serato crate, on each drive that has some of the tracks. `names` leads to it from the top of the crate tree.
   * Rejects when the crate is there already, or when no file could be made.
   */
  async create(volume: string, names: readonly string[], tracks: readonly CrateTrack[]): Promise<NewCrate> {
    const name = names.at(-1) ?? '';
    const parent = names.slice(0, -1).join('%%') || undefined;
    const usualFile = join(seratoSubcratesPath(volume), crateFileName(name, parent));
    const byFile = new Map<string, CrateTrack[]>(tracks.length === 0 ? [[usualFile, []]] : []);
    const problems: Failure[] = [];
    for (const track of tracks) {
      const file = this.#cratePlaces.fileFor(track.filePath, usualFile);
      if (file) byFile.set(file, [...(byFile.get(file) ?? []), track]);
      else problems.push(notAdded(track, new Refusal('no-serato-there')));
    }
    for (const file of byFile.keys()) if (await exists(file)) throw new Refusal('crate-file-there', { path: file });
    const made: [file: string, tracks: CrateTrack[]][] = [];
    for (const [file, arriving] of byFile) {
      try {
        await this.#files.create(extractVolumePath(file), name, parent, arriving);
        this.#arrivalsAt(file).push(...arriving);
        made.push([file, arriving]);
      } catch (error) {
        problems.push(failureOf(new Refusal('not-made', { path: file, reason: failureOf(error) })));
      }
    }
    const [first] = made;
    if (!first) throw new Refusal('several', { reasons: problems });
    return { sourceFilePath: first[0], arrived: made.flatMap(([, arrived]) => arrived), problems };
  }

  /** Brings the lists that Serato keeps of the tracks in its libraries up to date. Answers what went wrong. */
  async updateTrackLists(places: SystemPlaces): Promise<Failure[]> {
    const problems: Failure[] = [];
    for (const [volume, arrived] of this.#arrivals) {
      const list = new SeratoDatabaseWriter(volume, places);
      try {
        if (!(await exists(list.getDatabasePath()))) continue;
        await list.changeTracks([{ remove: this.leaving.filePath }, ...arrived.map((ensure) => ({ ensure }))]);
      } catch (error) {
        problems.push(failureOf(new Refusal('track-list', { path: volume, reason: failureOf(error) })));
      }
    }
    return problems;
  }

  /** The files in which the leaving track stands. A playlist of VirtualDJ has one file, whose change tells. */
  async #findListing(files: readonly string[], { djAppSlug }: WritableCrate): Promise<readonly string[]> {
    if (djAppSlug !== 'serato') return files;
    const listing: string[] = [];
    for (const file of files) if (await this.#files.isInCrate(file, this.leaving)) listing.push(file);
    return listing;
  }

  /** Answers which of them the crate lists now. */
  async #addAll(tracks: readonly CrateTrack[], crate: WritableCrate, problems: Failure[]): Promise<CrateTrack[]> {
    const added: CrateTrack[] = [];
    for (const track of tracks) {
      try {
        await this.#add(track, crate);
        added.push(track);
      } catch (error) {
        problems.push(notAdded(track, error));
      }
    }
    return added;
  }

  /** A crate has a file on each drive that it lists tracks of, so the track can be the first one on its drive. */
  async #add(track: CrateTrack, crate: WritableCrate): Promise<void> {
    const file = this.#fileFor(track, crate);
    if (!file) throw new Refusal('no-serato-there');
    if (file === crate.sourceFilePath || (await exists(file))) {
      await this.#change(crate, file, { add: track });
      return;
    }
    await this.#files.backUp(crate.djAppSlug, file);
    const names = basename(file, '.crate').split('%%');
    const parent = names.slice(0, -1).join('%%') || undefined;
    await this.#files.create(extractVolumePath(file), names.at(-1) ?? '', parent, [track]);
    this.#arrivalsAt(file).push(track);
  }

  async #change({ djAppSlug }: WritableCrate, file: string, change: CrateChange): Promise<boolean> {
    const isDone = await this.#files.change(djAppSlug, file, change);
    if (djAppSlug !== 'serato') return isDone;
    const arrivals = this.#arrivalsAt(file);
    if ('add' in change) arrivals.push(change.add);
    if ('by' in change && isDone) arrivals.push(change.by);
    return isDone;
  }

  #arrivalsAt(file: string): CrateTrack[] {
    const volume = extractVolumePath(file);
    const arrivals = this.#arrivals.get(volume) ?? [];
    this.#arrivals.set(volume, arrivals);
    return arrivals;
  }

  #filesFor({ filePath }: CrateTrack, { djAppSlug, sourceFilePath }: WritableCrate): string[] {
    return djAppSlug === 'serato' ? this.#cratePlaces.filesFor(filePath, sourceFilePath) : [sourceFilePath];
  }

  #fileFor({ filePath }: CrateTrack, { djAppSlug, sourceFilePath }: WritableCrate): string | undefined {
    return djAppSlug === 'serato' ? this.#cratePlaces.fileFor(filePath, sourceFilePath) : sourceFilePath;
  }
}
