/*
 * Stores plays and their sessions, has the application derive its sets from them, and then
 * attaches a venue and an event type to these sets. The order matters: the notes find their sets
 * by session id in dj_sets, so they come after the refresh, and the refresh after the rows it
 * works from.
 */
import type { Database } from 'better-sqlite3';
import { djPlayHistory } from '../../main/database/tables/dj-programs';
import { djSessions, venues } from '../../main/database/tables/set-history';
import { refreshMaterializedSets } from '../../main/set-history/materialize-sets';
import { DJ_APP_ID } from './dj-rows';
import { sessionFile } from './serato-library';
import { type SampleSession, VENUES } from './sessions';
import { writeRows } from './write-rows';

/** The plays that Serato has logged, cut into sets, and what the DJ has noted of these. */
export function writePlays(connection: Database, sessions: SampleSession[], home: string): void {
  writeRows(
    connection,
    djPlayHistory,
    sessions.flatMap(({ id, hardware, plays }) =>
      plays.map((play) => ({
        djAppId: DJ_APP_ID,
        trackId: play.track.id,
        originalFilePath: play.track.filePath,
        playedAt: play.playedAt,
        playEndedAt: play.endedAt,
        playDurationSec: play.seconds,
        sessionId: id,
        sessionFile: sessionFile(home, id),
        sessionHardware: hardware,
        deckNumber: play.deck,
        bpmAtPlay: play.track.tags.bpm ? Math.round(play.track.tags.bpm) : null,
        isLoaded: false,
      })),
    ),
  );
  writeRows(
    connection,
    djSessions,
    sessions.map(({ id, startedAt, endedAt }) => {
      // From first play to last end, pauses included: three and a half hours give 12,600.
      const durationSec = (endedAt.getTime() - startedAt.getTime()) / 1000;
      return { djAppId: DJ_APP_ID, sessionId: id, startedAt, endedAt, durationSec };
    }),
  );
  refreshMaterializedSets(connection);
  writeVenues(connection, sessions);
}

function writeVenues(connection: Database, sessions: SampleSession[]): void {
  writeRows(
    connection,
    venues,
    VENUES.map(({ name, city, timezone }, index) => ({ id: index + 1, name, city, timezone })),
  );
  // Writes one note for each set of the session, so an evening split by a pause gets several, and
  // a session without sets gets none.
  const note = connection.prepare(
    `INSERT INTO set_metadata (setId, venueId, eventTypeId)
     SELECT setId, ?, (SELECT id FROM event_types WHERE name = ?) FROM dj_sets WHERE rawSessionId = ?`,
  );
  // The id is the place in VENUES plus one, as in the rows above. It is found by identity, so a
  // session must hold the very object from VENUES, not a copy.
  for (const { id, venue } of sessions) if (venue) note.run(VENUES.indexOf(venue) + 1, venue.eventType, id);
}
