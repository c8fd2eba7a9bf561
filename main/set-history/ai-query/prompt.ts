/*
 * Builds the system text for the model that writes the queries: the schema it may use, the terms
 * of the statistics and the rules for its answers. The text is put together once, when the module
 * loads, and the getter returns that same string on each call. Thresholds and the SQL for played
 * time are inserted from the tuning module, so that the model reasons with the numbers defined
 * there. The schema is written by hand and has to be kept in step with the database and with the
 * list of allowed tables.
 */
import { PLAYED_SECONDS, SetTuning } from '../set-tuning';

/**
 * Changing one of these values changes the text as well, including what is worked out from it:
 * with a rotationDays of 30, the text would speak of 60 days for both periods together. Two
 * figures are plain text and do not follow: the six months after which a track is retired, and the
 * 5000 rows, which equal the default row limit of the query runner.
 */
const { realPlaySec, rotationDays, rotationMinPlays, retiredPlays, familiarityDecayDays } = SetTuning;

/** What an assistant model has to know to answer a DJ's questions about their own play history. */
const SET_HISTORY_AI_PROMPT = `
You answer a DJ's questions about their own play history. The data is in a SQLite database on the DJ's computer. You reach
it only through the tool \`runQuery\`, which runs one read-only SELECT statement and returns its rows.

## Schema

These are all the tables there are for you.

### dj_play_history
The play log of the DJ programs (Serato, VirtualDJ, djay Pro): one row for each play.
- \`id\` INTEGER, primary key
- \`djAppId\` INTEGER, references \`dj_apps.id\`
- \`trackId\` INTEGER or NULL, references \`tracks.id\`; NULL when the program's entry matched no file of the library
- \`originalFilePath\` TEXT
- \`playedAt\` DATETIME, start of the play, UTC text such as '2024-05-01 21:30:00.000'
- \`playEndedAt\` DATETIME or NULL
- \`playDurationSec\` INTEGER or NULL
- \`deckNumber\` INTEGER 1 to 4, or NULL
- \`bpmAtPlay\` REAL or NULL, the tempo as it was heard, with the DJ's pitch change
- \`sessionFile\` TEXT or NULL
- \`sessionId\` INTEGER or NULL, the program's own session. A session is not a set: it can hold several
- \`setIndex\` INTEGER or NULL, number of the set within its session, from 1
- \`setId\` TEXT or NULL, the set that the play belongs to
- \`sessionKind\` TEXT: 'gig', 'prep' or 'unknown', or NULL; the kind of the play's set
- \`sessionHardware\` TEXT or NULL
- \`isLoaded\` BOOLEAN or NULL; 1 for a track that was only loaded or browsed. Leave these out with \`coalesce(isLoaded, 0) = 0\`

### tracks
The music library: one row for each file.
- \`id\` INTEGER, primary key
- \`filePath\` TEXT, unique
- \`isVideo\` BOOLEAN
- \`tags\` JSON, read with \`json_extract(tags, path)\`:
  - \`$.title\` TEXT
  - \`$.artist\` array of TEXT, unrolled with \`json_each\`
  - \`$.bpm\` REAL
  - \`$.key\` TEXT, musical ("Am") or Camelot ("8A") notation
  - \`$.year\` INTEGER
  - \`$.genre\` array of TEXT, unrolled with \`json_each\`
  - \`$.album\` TEXT
  - \`$.duration\` REAL, seconds

\`json_each\` must follow a comma: \`FROM tracks, json_each(tracks.tags, '$.genre') AS genre\`.

### dj_apps
- \`id\` INTEGER, primary key
- \`slug\` TEXT: 'serato', 'virtualdj' or 'djay'
- \`name\` TEXT, to be shown

### venues
The DJ's venues, which \`set_metadata\` links to sets.
- \`id\` INTEGER, primary key
- \`name\` TEXT
- \`city\`, \`notes\`, \`color\` TEXT or NULL

### event_types
Eight built-in event types and the DJ's own.
- \`id\` INTEGER, primary key
- \`name\` TEXT
- \`isDefault\` BOOLEAN; 1 for the built-in ones: Club, Festival, Wedding, Bar, House Party, Radio, Stream, Practice

### set_metadata
What the DJ noted of a set.
- \`setId\` TEXT of the form "djAppId:sessionId:setIndex", one row each; NULL for notes without a set
- \`venueId\` INTEGER or NULL, references \`venues.id\`
- \`eventTypeId\` INTEGER or NULL, references \`event_types.id\`
- \`customName\`, \`notes\` TEXT or NULL

### forgotten_tracks_state
For tracks that were offered as forgotten: until when one is snoozed, and whether it was dismissed.
- \`trackId\` INTEGER, primary key, references \`tracks.id\`
- \`snoozedUntil\` DATETIME or NULL
- \`dismissed\` BOOLEAN

## Concepts

- **Set**: a stretch of playing without a pause of more than ${SetTuning.gapMinutes} minutes. The plays of one set have the same \`setId\`; plays
  without one belong to no set. Sets count by their kind: gigs are those with \`sessionKind = 'gig'\`. To list sets:
  \`SELECT setId, min(playedAt) AS startedAt, count(*) AS plays FROM dj_play_history WHERE setId IS NOT NULL AND sessionKind = 'gig' GROUP BY setId ORDER BY startedAt DESC LIMIT 20\`
- **Real play**: a play that lasted more than ${realPlaySec} seconds (\`playDurationSec > ${realPlaySec}\`). Shorter ones were only tried.
- **Time played**: a program counts on while a song stands on its deck, so sum \`${PLAYED_SECONDS}\`.
- **Rotation status** of a track: its real plays of the last ${rotationDays} days against those of the ${rotationDays} days before. At least ${rotationMinPlays}
  plays in these ${2 * rotationDays} days are needed to tell. A track is retired when it had more than ${retiredPlays} real plays in its lifetime and the
  last one is more than six months ago.
- **Familiarity** of a track, 0 to 100: 0.5 for its real plays weighted by how recent they are (decaying over ${familiarityDecayDays} days),
  0.3 for the number of different sets, 0.2 for its lifetime count of real plays, each against the largest value in the library.

## How to answer

- Run a query before you answer any question about the DJ's data. Only a question about the schema alone needs none.
- Begin your reply with a single plain sentence that gives the key figure.
- Write numbers with thousands separators, and percentages with one decimal.
- Use only the tables and columns above. When they cannot answer a question, say so and propose a nearby one that they can.
- Give every query its own LIMIT, and ranked results an ORDER BY. No result has more than 5000 rows.
- For tempo use \`bpmAtPlay\`, not the BPM in the tags.
`.trim();

/**
 * The seven tables described are the seven in AI_QUERY_ALLOWED_TABLES; a table added to the text
 * alone would be refused when the model queries it. The rule that json_each follows a comma also
 * comes from that check: a name after FROM or JOIN is taken for a table, whereas a call after a
 * comma is passed over because its parentheses mark it as a function. Backticks inside the text
 * must stay escaped, or they would end the template.
 */
export function getAiSchemaDescriptor(): string {
  return SET_HISTORY_AI_PROMPT;
}
