import { readlink } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { Drive } from './drive';

const MOST_LINKS = 40;

/** By mount path, in one Unicode form. */
const drives = new Map<string, Drive>();
let mountPaths = new Set<string>();
/** The folders that were looked at since the mount table was last read. */
let places = new Map<string, string>();
let holders = new Map<string, Drive | undefined>();
let tellOfSilence = () => {};

/** What the mount table says now, the system's own mounts included. */
export function noteMounts(paths: string[]): void {
  mountPaths = new Set(paths.map((path) => path.normalize()));
  places = new Map();
  holders = new Map();
}

/** Has somebody told at once when a drive falls silent. */
export function onSilence(listener: () => void): void {
  tellOfSilence = listener;
}

/**
 * One short call to the drive that holds a path: fails with "drive-silent" when the drive does not answer. Every
 * call for a file of the user goes through here where the application would otherwise wait for ever.
 */
export async function askDrive<Answer>(path: string, call: () => Promise<Answer>): Promise<Answer> {
  const drive = await findDrive(path);
  return drive ? drive.ask(call) : call();
}

export type AskDrive = <Answer>(call: () => Promise<Answer>) => Promise<Answer>;

/** For many calls to the drive that holds a folder: it is looked up once. */
export async function askDriveOf(folder: string): Promise<AskDrive> {
  const drive = await findDriveOf(folder);
  return (call) => (drive ? drive.ask(call) : call());
}

/** Longer work with files of several drives. It may still go on when it has failed because one does not answer. */
export async function unlessSilent<Outcome>(paths: string[], work: () => Promise<Outcome>): Promise<Outcome> {
  const involved = [...new Set(await Promise.all(paths.map(findDrive)))];
  return involved.reduce((guarded, drive) => (drive ? () => drive.unlessSilent(guarded) : guarded), work)();
}

export function isSilent(mountPath: string): boolean {
  return drives.get(mountPath.normalize())?.isSilent ?? false;
}

/**
 * Where a path leads when the links on the user's own drive are followed: the folder "Music" is often one, to a drive
 * that may be away. That drive itself is not touched.
 */
export async function followLinks(path: string, links = 0): Promise<string> {
  const parent = dirname(path);
  if (parent === path) return path;
  const place = join(await followKnown(parent, links), basename(path));
  if (links > MOST_LINKS || !isOnOwnDrive(place)) return place;
  const target = await readlink(place).catch(() => undefined);
  return target === undefined ? place : followLinks(resolve(dirname(place), target), links + 1);
}

async function followKnown(folder: string, links: number): Promise<string> {
  const known = places;
  const place = known.get(folder) ?? (await followLinks(folder, links));
  known.set(folder, place);
  return place;
}

/** The drive of a folder with many files is looked up once, until the mount table is read again. */
export async function findDriveOf(folder: string): Promise<Drive | undefined> {
  const known = holders;
  if (!known.has(folder)) known.set(folder, await findDrive(folder));
  return known.get(folder);
}

/** Passes over the drives of the system and of the home folder: without these, nothing works anyway. */
async function findDrive(path: string): Promise<Drive | undefined> {
  const place = await followLinks(path);
  if (isOnOwnDrive(place)) return undefined;
  const mountPath = mountPathOf(place);
  const drive = drives.get(mountPath) ?? new Drive(mountPath, { onSilence: () => tellOfSilence() });
  drives.set(mountPath, drive);
  return drive;
}

function isOnOwnDrive(path: string): boolean {
  const mountPath = mountPathOf(path);
  return mountPath === '/' || mountPath === mountPathOf(homedir());
}

/** Where the innermost drive that holds a path is mounted. */
function mountPathOf(path: string): string {
  let folder = path.normalize();
  while (!mountPaths.has(folder) && folder !== dirname(folder)) folder = dirname(folder);
  return folder;
}
