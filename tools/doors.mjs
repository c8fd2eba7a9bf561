// Doors open downwards only: each file may import its own folder and what stands above it in its list. Those that stand
// together know each other. A new feature takes its place here, above whoever shows or uses it.
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path/posix';
import { root } from './set-up.mjs';

/**
 * The place in the list is the rank: ui/player, at 5, may import ui/dj, at 4, and not the other
 * way round. The bare 'ui' at the end takes those files of ui that no longer place names.
 */
const PAGES = [
  'common',
  'bridge',
  ['ui/config', 'ui/kit', 'ui/locales', 'ui/services'],
  ['ui/accounts', 'ui/services/api'],
  'ui/dj',
  'ui/player',
  'ui/tags',
  'ui/tag-suggestions',
  'ui/library',
  'ui/dj-pools',
  'ui/wishlist',
  'ui/playlists',
  'ui/events',
  'ui/ai-discovery',
  'ui/support',
  'ui/duplicates',
  'ui/genres',
  'ui/text-tools',
  'ui/charts',
  'ui/changelog',
  'ui/startup',
  'ui/set-history',
  'ui/home',
  'ui/discover',
  'ui/layout',
  'ui',
];

/**
 * Parts of a folder can stand above the folder: main/library may import main/dj/serato, but
 * nothing that falls to the later line 'main/dj'. A folder below main without a place of its own
 * falls to the early line of 'main'.
 */
const MAIN = [
  'common',
  ['platform/desktop-shell', 'platform/page-host', 'platform/shell-sites', 'platform/windows-folders'],
  // A migration has the sets put together anew.
  ['main/set-history/materialize-sets', 'main/set-history/set-tuning'],
  ['main', 'main/accounts', 'main/database', 'main/diagnostics', 'main/files', 'main/matching', 'main/shell'],
  ['main/dj/history-entry', 'main/dj/marker-rows', 'main/dj/program-markers', 'main/dj/program-rows'],
  ['main/dj/read-only-database', 'main/dj/system-places'],
  ['main/dj/backup', 'main/dj/djay', 'main/dj/serato', 'main/dj/virtualdj'],
  'main/set-history',
  'main/library',
  'main/dj',
  'main/tags',
  'main/playlists',
  'main/duplicates',
  'main/audio-engine',
  'main/dj-pools',
  'main/wishlist',
  'main/events',
  'main/home',
  [
    'main/after-scan',
    'main/debug-bridge',
    'main/quit-steps',
    'main/scheme',
    'main/service-manager',
    'main/startup-steps',
    'main/when-drive-returns',
  ],
  'workers',
  'platform',
  'main/entry',
];

/**
 * It is enough that one of these lists allows an import. Single names become lines of one, so that
 * all lines are read alike.
 */
const LISTS = [['common', 'platform'], ['common', 'bridge', 'audio-engine'], PAGES, MAIN].map((list) =>
  list.map((line) => [line].flat()),
);
const IS_TEST = /\.test|\/testing[./]/;

const folders = [...new Set(LISTS.flat(2).map((place) => place.split('/')[0]))];
const files = folders.flatMap(filesBelow).filter((file) => /\.tsx?$/.test(file) && !IS_TEST.test(file));
const closed = files.flatMap((file) =>
  importsOf(file)
    .filter((target) => folders.includes(target.split('/')[0]) && !isOpen(file, target))
    .map((target) => `${file} imports ${target}`),
);
for (const line of closed) console.error(line);
if (closed.length > 0) {
  console.error(
    '\nWhat a later folder does with an earlier one is handed over or told: see the lists in tools/doors.mjs.',
  );
  process.exitCode = 1;
}

function isOpen(file, target) {
  return LISTS.some((list) => {
    // Without its ending, a file can match a place that names just this file. What a list does not
    // name gets -1 and is not allowed by it: no list holds both ui and main, so neither may import
    // the other.
    const [from, to] = [lineOf(list, file.replace(/\.tsx?$/, '')), lineOf(list, target)];
    return to >= 0 && to <= from;
  });
}

/** The line that names most of the path. */
function lineOf(list, path) {
  // The added slashes keep ui/dj from matching ui/dj-pools. For ui/services/api/x both
  // ui/services, with 11 letters, and ui/services/api, with 15, match, and the longer one decides.
  const lengths = list.map((line) =>
    Math.max(...line.map((place) => (`${path}/`.startsWith(`${place}/`) ? place.length : 0))),
  );
  const longest = Math.max(...lengths);
  return longest > 0 ? lengths.indexOf(longest) : -1;
}

function importsOf(file) {
  // Takes static, dynamic and re-exporting imports, also of types, where the path stands in single
  // quotes and begins with a dot. Packages are thus left out.
  const imports = readFileSync(join(root, file), 'utf8').matchAll(/(?:\bfrom|\bimport)\s*\(?\s*'(\.[^']+)'/g);
  return [...imports].map(([, target]) => join(dirname(file), target));
}

function filesBelow(folder) {
  return readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath.replaceAll('\\', '/'), entry.name).slice(root.length + 1));
}
