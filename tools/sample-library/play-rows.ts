import type { Database } from 'better-sqlite3';
import { djPlayHistory } from '../../main/database/tables/dj-programs';
import { refreshMaterializedSets } from '../../main/set-history/materialize-sets';
import type { Chance } from './chance';
import { DAY_MS, NEWEST, type SampleTrack } from './collection';
import { DJ_APP_ID } from './dj-rows';
import { writeRows } from './write-rows';

const HARDWARE = ['Two-Channel Controller', 'Club Mixer', 'Offline Player'];
const PLAYS_A_NIGHT = 80;
const EVENING_MS = 21 * 3_600_000;

/** One play for every two tracks of the library, night by night, with the favourites coming up again and again. */
export function writePlays(connection: Database, chance: Chance, all: SampleTrack[]): void {
  const nights = Math.round(all.length / 2 / PLAYS_A_NIGHT);
  writeRows(
    connection,
    djPlayHistory,
    Array.from({ length: nights }, (_, night) => {
      const start = NEWEST - (nights - night) * 3 * DAY_MS + EVENING_MS;
      return playNight(chance, all, night + 1, start).map((play) => ({ djAppId: DJ_APP_ID, ...play }));
    }).flat(),
  );
  refreshMaterializedSets(connection);
}

function playNight(chance: Chance, all: SampleTrack[], sessionId: number, start: number) {
  const sessionHardware = chance.pick(HARDWARE);
  let now = start;
  return Array.from({ length: chance.whole(PLAYS_A_NIGHT / 2, PLAYS_A_NIGHT * 1.5) }, (_, play) => {
    const { id, filePath, tags } = chance.favourite(all);
    const playDurationSec = chance.whole(90, 300);
    const playedAt = new Date(now);
    // Now and then the DJ steps away, which starts another set.
    now += playDurationSec * 1000 + (chance.happens(0.01) ? 1_800_000 : 0);
    return {
      trackId: id,
      originalFilePath: filePath,
      playedAt,
      playEndedAt: new Date(playedAt.getTime() + playDurationSec * 1000),
      playDurationSec,
      sessionId,
      sessionFile: `${sessionId}.session`,
      sessionHardware,
      deckNumber: (play % 2) + 1,
      bpmAtPlay: tags.bpm ?? null,
      isLoaded: false,
    };
  });
}
