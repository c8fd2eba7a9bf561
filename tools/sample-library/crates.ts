import type { Chance } from './chance';
import type { SampleTrack } from './collection';
import { GENRES } from './words';

export interface SampleCrate {
  /** Its own name comes last, after those of the crates that hold it. */
  names: string[];
  tracks: SampleTrack[];
}

const OCCASIONS = ['Weddings', 'Club', 'Warm Up', 'Bar', 'Radio', 'Festival', 'Corporate', 'After Hours'];
const STYLES = GENRES.map(({ names }) => names[0]?.replaceAll('/', '-') ?? '');
const YEARS = ['2021', '2022', '2023', '2024', '2025', '2026'];
const MOST_TRACKS = 300;

/** A crate for each occasion, within it one for each style of music, and one for each year within these. */
export function fillCrates(chance: Chance, all: SampleTrack[], count: number): SampleCrate[] {
  const styles = OCCASIONS.flatMap((occasion) => STYLES.map((style) => [occasion, style]));
  const years = styles.flatMap((names) => YEARS.map((year) => [...names, year]));
  return [...OCCASIONS.map((occasion) => [occasion]), ...styles, ...years].slice(0, count).map((names) => {
    const size = chance.whole(0, Math.min(MOST_TRACKS, all.length / 10));
    return { names, tracks: [...new Set(Array.from({ length: size }, () => chance.favourite(all)))] };
  });
}
