import { basename } from 'node:path';
import type { DjCrateModification, DjCrateUpdateResult, NewDjCrate } from '../../../common/dj';
import { errorOf, type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { inTurn } from '../../files/turns';
import type { TrackRepository } from '../../library/tracks/track-repository';
import type { Drives } from '../../library/volumes/drives';
import { logger } from '../../logger';
import type { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import { computeVolumeRoot } from '../detection/serato-volumes';
import { sanitizeCrateName } from '../playlist-names';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { findSeratoVolumesFor } from '../tracks-by-volume';
import { CrateExchange, type WritableCrate } from './crate-exchange';
import { CrateFiles, type CrateTrack } from './crate-files';
import { SeratoCratePlaces } from './crate-places';
import type { CrateRepository, StoredCrate } from './crate-repository';

interface Collaborators {
  crates: CrateRepository;
  tracks: Pick<TrackRepository, 'getTracksByIds'>;
  detector: Pick<DjAppDetector, 'detectSeratoVolumesDetailed'>;
  backups: Pick<DjBackupCoordinator, 'ensureDailyBackup'>;
  drives: Pick<Drives, 'isReplaced'>;
  places?: () => SystemPlaces;
}

/** A crate that still names a deleted file. */
export interface Replacement {
  program: 'serato' | 'virtualdj';
  crateFile: string;
  deletedPath: string;
  /** The track that takes its place, as far as the library has it. */
  trackId: number;
  keptPath: string;
}

type Tracks = ReadonlyMap<number, CrateTrack>;

/** The turn of crates that are being exported, until the library has read them. */
export const UNREAD_CRATES = 'crates that the library does not know yet';

const NOTHING_TO_DO: DjCrateUpdateResult = { success: true, cratesModified: 0, errors: [] };

/**
 * Carries the deletion of a track into the crates and playlists of the DJ programs, where other tracks can take its place.
 * The library follows as far as the programs' files could be changed.
 */
export class DjAppCrateService {
  readonly #crates: CrateRepository;
  readonly #tracks: Collaborators['tracks'];
  readonly #detector: Collaborators['detector'];
  readonly #files: CrateFiles;
  readonly #places: () => SystemPlaces;

  constructor({ crates, tracks, detector, backups, drives, places = systemPlaces }: Collaborators) {
    this.#crates = crates;
    this.#tracks = tracks;
    this.#detector = detector;
    this.#files = new CrateFiles(backups, drives, places);
    this.#places = places;
  }

  /** Puts one track in the place of another in every crate. Rejects when the day's backup fails: nothing was changed then. */
  async replaceTrackInAllCrates(deletedTrackId: number, replacementTrackId: number): Promise<DjCrateUpdateResult> {
    await inTurn(UNREAD_CRATES, async () => {});
    const memberships = this.#crates.getCratesForTrack(deletedTrackId);
    if (memberships.length === 0) {
      logger.debug(`Track ${deletedTrackId} is not in any crates, nothing to replace`);
      return NOTHING_TO_DO;
    }
    if (this.#findTracks([deletedTrackId, replacementTrackId]).size < 2)
      return unchangedCrates(new Refusal('no-track-records'));
    const result = await this.modifyCrates(
      deletedTrackId,
      memberships.map(({ crateId }) => ({ crateId, action: 'replace', replacementTrackId })),
    );
    // Nothing is ever written for djay Pro. The library alone can tell which track is meant from now on.
    for (const { djAppSlug, crateId } of memberships)
      if (djAppSlug === 'djay') this.#crates.exchangeTracks(crateId, deletedTrackId, [replacementTrackId]);
    return result;
  }

  /**
   * Applies what the user has chosen for the crates of a track. Rejects when the day's backup fails: then no crate was
   * changed, but new ones may have been made.
   */
  async modifyCrates(
    deletedTrackId: number,
    modifications: readonly DjCrateModification[],
  ): Promise<DjCrateUpdateResult> {
    if (modifications.length === 0) return NOTHING_TO_DO;
    const tracks = this.#findTracks([deletedTrackId, ...modifications.flatMap(chosenIds)]);
    const deleted = tracks.get(deletedTrackId);
    if (!deleted) return unchangedCrates(new Refusal('track-gone'));
    const crates = this.#crates.getCrates(modifications.map(({ crateId }) => crateId));
    const exchange = new CrateExchange(
      deleted,
      this.#files,
      await this.#findPlaces(Array.from(tracks.values(), ({ filePath }) => filePath)),
    );

    const errors: DjCrateUpdateResult['errors'] = [];
    let cratesModified = 0;
    /** The work answers what went wrong after the crate was changed, or nothing for a crate that stays as it is. */
    const attempt = async (crateId: number, crateName: string, work: () => Promise<Failure[] | undefined>) => {
      try {
        const problems = await work();
        if (problems) cratesModified += 1;
        for (const problem of problems ?? []) errors.push({ crateId, crateName, ...problem });
      } catch (error) {
        errors.push({ crateId, crateName, ...failureOf(error) });
      }
    };
    for (const { syntheticCrate: wanted } of modifications)
      if (wanted) await attempt(-1, wanted.path, () => this.#create(wanted, tracks, exchange));
    await this.#backUp(crates, exchange);
    for (const change of modifications.filter(({ action }) => action !== 'create')) {
      const crate = crates.find(({ id }) => id === change.crateId);
      const name = crate?.name ?? 'Unknown';
      await attempt(change.crateId, name, () => this.#apply(change, crate, tracks, exchange));
    }
    for (const problem of await exchange.updateTrackLists(this.#places()))
      errors.push({ crateId: 0, crateName: 'N/A', ...problem });
    logger.info(`Modified ${cratesModified} crates for track ${deletedTrackId}`);
    return { success: errors.length === 0, cratesModified, errors };
  }

  /**
   * Names another file in a crate than the one that was deleted, when that could not be done at the time. False when no
   * crate that is there lists that one.
   */
  async finishReplacement({ program, trackId, crateFile, deletedPath, keptPath }: Replacement): Promise<boolean> {
    const crate = { id: 0, name: basename(crateFile), path: '', sourceFilePath: crateFile, djAppSlug: program };
    const [known] = this.#tracks.getTracksByIds([trackId]);
    const trackAt = (filePath: string): CrateTrack => ({ id: 0, filePath, tags: null, createdAt: new Date() });
    const places = await this.#findPlaces([deletedPath, keptPath]);
    const exchange = new CrateExchange(trackAt(deletedPath), this.#files, places);
    const { wasListed, problems } = await exchange.exchange(crate, [known ?? trackAt(keptPath)], true);
    // That one can be deleted in its turn before the library reads the crate again.
    if (known && wasListed) this.#crates.exchangeTrackAt(crateFile, deletedPath, known.id);
    const [problem] = [...problems, ...(await exchange.updateTrackLists(this.#places()))];
    if (problem) throw errorOf(problem);
    return wasListed;
  }

  /** Answers what went wrong after the crate was changed. */
  async #apply(
    change: DjCrateModification,
    crate: StoredCrate | undefined,
    tracks: Tracks,
    exchange: CrateExchange,
  ): Promise<Failure[] | undefined> {
    if (!crate) throw new Refusal('crate-gone');
    if (!isWritable(crate)) {
      logger.debug(`Skipping djay Pro crate ${crate.name} (read-only)`);
      return undefined;
    }
    if (!crate.sourceFilePath) throw new Refusal('crate-without-file');
    const ids = chosenIds(change);
    const arriving = ids.flatMap((id) => tracks.get(id) ?? []);
    const isReplaced = change.action === 'replace';
    if (isReplaced && arriving.length === 0)
      throw new Refusal(ids.length === 0 ? 'no-replacement' : 'replacement-gone');

    const { wasListed, arrived, problems } = await exchange.exchange(crate, arriving, isReplaced);
    const arrivedIds = arrived.map(({ id }) => id);
    this.#crates.exchangeTracks(crate.id, exchange.leaving.id, arrivedIds);
    if (!wasListed && change.action !== 'add')
      throw new Refusal('crate-without-track', { path: exchange.leaving.filePath });
    return arriving.length < ids.length ? [...problems, failureOf(new Refusal('some-gone'))] : problems;
  }

  async #create(
    { path, djAppSlug, trackIds }: NewDjCrate,
    tracks: Tracks,
    exchange: CrateExchange,
  ): Promise<Failure[]> {
    if (djAppSlug !== 'serato') throw new Refusal('crates-of-serato-only', { program: djAppSlug });
    const [volume] = this.#crates.getSeratoVolumes();
    if (!volume) throw new Refusal('no-crates');
    const names = this.#namesOf(path);
    const cratePath = names.join('/');
    if (this.#crates.hasCrate('serato', cratePath)) throw new Refusal('crate-there', { name: cratePath });
    const chosen = [...new Set(trackIds)].flatMap((id) => tracks.get(id) ?? []);
    const { sourceFilePath, arrived, problems } = await exchange.create(volume, names, chosen);
    const name = names.at(-1) ?? '';
    this.#crates.addCrate({ slug: 'serato', name, path: cratePath, sourceFilePath, tracks: arrived });
    logger.info(`Created synthetic crate: ${cratePath} with ${arrived.length} tracks`);
    return problems;
  }

  /** The names that lead to a crate. Those that other crates lie in already stay as they are. */
  #namesOf(path: string): string[] {
    const names = path.split(path.includes('/') ? '/' : '\\');
    return names.map((name, index) => {
      const isKnown = this.#crates.hasCrateWithin('serato', names.slice(0, index + 1).join('/'));
      return isKnown ? name : sanitizeCrateName(name);
    });
  }

  /** Before anything is changed, so that a failed backup keeps everything as it is. */
  async #backUp(crates: readonly StoredCrate[], exchange: CrateExchange): Promise<void> {
    for (const crate of crates) {
      if (!isWritable(crate) || !crate.sourceFilePath) continue;
      for (const file of await exchange.filesOf(crate)) await this.#files.backUp(crate.djAppSlug, file);
    }
  }

  async #findPlaces(paths: readonly string[]): Promise<SeratoCratePlaces> {
    const places = this.#places();
    const volumes = await findSeratoVolumesFor(paths, this.#detector, places);
    const known = this.#crates.getSeratoVolumes().map((seratoDir) => ({
      seratoDir,
      volumeRoot: computeVolumeRoot(seratoDir, places),
    }));
    return new SeratoCratePlaces([...known, ...volumes]);
  }

  /** Deleted tracks are left out: no crate may come to name them. */
  #findTracks(ids: readonly number[]): Map<number, CrateTrack> {
    const tracks = this.#tracks.getTracksByIds([...ids]).filter(({ isDeleted }) => !isDeleted);
    return new Map(tracks.map((track) => [track.id, track]));
  }
}

const isWritable = (crate: StoredCrate): crate is WritableCrate => crate.djAppSlug !== 'djay';

/** The tracks that are to come into a crate. */
function chosenIds({ action, addTrackIds, replacementTrackId, syntheticCrate }: DjCrateModification): number[] {
  if (action === 'create') return syntheticCrate?.trackIds ?? [];
  const one = replacementTrackId === undefined ? [] : [replacementTrackId];
  if (action === 'remove') return [];
  return action === 'add' ? (addTrackIds ?? one) : one;
}

/** What a change answers that concerned no crate: the day's backup failed, for example. */
export function unchangedCrates(error: unknown): DjCrateUpdateResult {
  return { success: false, cratesModified: 0, errors: [{ crateId: 0, crateName: 'N/A', ...failureOf(error) }] };
}
