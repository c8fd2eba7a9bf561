import { hash } from 'node:crypto';
import type { Markers } from '../../marker-rows';
import type { DjCueMarker, DjLoopMarker } from '../../program-markers';

type StoredCue = [index: number, positionMs: number, color: string, name: string | null];
type StoredLoop = [
  index: number,
  startMs: number,
  endMs: number,
  color: string,
  name: string | null,
  isLocked: boolean,
  isActive: boolean | null,
];

const NO_MARKERS = '';

/** What a program holds for a track, as a text that is kept until the next import. */
export function toStoredMarkers({ cuePoints, loops }: Markers): string {
  if (cuePoints.length + loops.length === 0) return NO_MARKERS;
  return JSON.stringify([
    cuePoints.map(({ index, positionMs, color, name }) => [index, positionMs, color, name]),
    loops.map(({ index, startMs, endMs, color, name, isLocked, isActive }) => {
      return [index, startMs, endMs, color, name, isLocked, isActive];
    }),
  ]);
}

/** Nothing for the hash that earlier versions kept in its place. */
export function fromStoredMarkers(text: string): Markers | undefined {
  if (text === NO_MARKERS) return { cuePoints: [], loops: [] };
  if (!text.startsWith('[')) return undefined;
  const [cuePoints, loops] = JSON.parse(text) as [StoredCue[], StoredLoop[]];
  return {
    cuePoints: cuePoints.map(([index, positionMs, color, name]) => {
      return { index, positionMs, color, name: name ?? undefined };
    }),
    loops: loops.map(([index, startMs, endMs, color, name, isLocked, isActive]) => {
      return { index, startMs, endMs, color, name: name ?? undefined, isLocked, isActive: isActive ?? undefined };
    }),
  };
}

export function isOlderHashOf(stored: string, markers: string): boolean {
  return stored === hash('sha1', markers, 'base64');
}

type Comparison<Marker> = (one: Marker, other: Marker) => boolean;

/**
 * What a track has after an import: the program's markers, but for those that were set, moved or deleted here since the
 * last one. When nobody knows what the program held then, its markers count, and the library's stay in the slots between.
 */
export function mergeMarkers(library: Markers, program: Markers, before: Markers | undefined): Markers {
  return {
    cuePoints: mergeSlots(library.cuePoints, program.cuePoints, before?.cuePoints, isCueThere, isSameCue),
    loops: mergeSlots(library.loops, program.loops, before?.loops, isLoopThere, isSameLoop),
  };
}

/**
 * The program's markers as they are noted for the next import: without new ones in whose slot something was set here.
 * They come in once that is gone.
 */
export function withoutHidden(program: Markers, merged: Markers, before: Markers = program): Markers {
  return {
    cuePoints: seenOf(program.cuePoints, [...merged.cuePoints, ...before.cuePoints], isCueThere),
    loops: seenOf(program.loops, [...merged.loops, ...before.loops], isLoopThere),
  };
}

/** Only the first of several in one slot can ever come in. */
function seenOf<Marker extends { index: number }>(program: Marker[], known: Marker[], isThere: Comparison<Marker>) {
  const isFirst = (marker: Marker) => program.find(({ index }) => index === marker.index) === marker;
  return program.filter((marker) => !isFirst(marker) || known.some((other) => isThere(other, marker)));
}

function mergeSlots<Marker extends { index: number }>(
  library: Marker[],
  program: Marker[],
  before: Marker[] | undefined,
  isThere: Comparison<Marker>,
  isSame: Comparison<Marker>,
): Marker[] {
  if (!before) return [...program, ...library.filter(({ index }) => !program.some((marker) => marker.index === index))];
  const isIn = (markers: Marker[], marker: Marker) => markers.some((other) => isThere(other, marker));
  // What was deleted or moved here does not come back, in whatever slot the program has it now.
  const arriving = program.filter((marker) => isIn(library, marker) || !isIn(before, marker));
  const slots = new Set([...program, ...library].map(({ index }) => index));
  return [...slots].flatMap((slot) => {
    const [mine, theirs, old] = [library, arriving, before].map((all) => all.find(({ index }) => index === slot));
    // Another one than was deleted here is new.
    if (!mine) return theirs && !(old && isThere(old, theirs)) ? theirs : [];
    const isEdited = !old || !isSame(mine, old);
    // Which loop is switched on stands only here.
    const isUnchanged = theirs && old && isSame(theirs, old);
    return (isEdited || isUnchanged ? mine : theirs) ?? [];
  });
}

const isCueThere = (one: DjCueMarker, other: DjCueMarker) => one.positionMs === other.positionMs;

const isLoopThere = (one: DjLoopMarker, other: DjLoopMarker) =>
  one.startMs === other.startMs && one.endMs === other.endMs;

const isSameCue = (one: DjCueMarker, other: DjCueMarker) =>
  isCueThere(one, other) && isSameColor(one, other) && (one.name || '') === (other.name || '');

const isSameLoop = (one: DjLoopMarker, other: DjLoopMarker) =>
  isLoopThere(one, other) &&
  one.isLocked === other.isLocked &&
  isSameColor(one, other) &&
  (one.name || '') === (other.name || '');

const isSameColor = (one: { color: string }, other: { color: string }) =>
  (one.color || '').toLowerCase() === (other.color || '').toLowerCase();
