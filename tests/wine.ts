/**
 * Whether Windows' own Node.js runs here under wine, which lacks some of what Windows has. A test that needs one of these
 * things is skipped there, and says which.
 */
export const isWine = process.platform === 'win32' && 'WINEPREFIX' in process.env;

/** Test files of which nearly every test needs something that is not there. */
export const FILES_BEYOND_WINE = [
  // A browser
  'platform/**',
  'tests/**',
  'main/audio-engine/analysis.test.ts',
  'main/debug-bridge/debug-bridge.test.ts',
  'main/dj-pools/**/{recipe-recorder,downloads,page-scripts,pool-search,pool-sessions}.test.ts',
  // What runs in a browser on every system
  'ui/**',
  // The folders of Linux, which the sample library has
  'tools/**',
  // Connections to a server of this computer: some fail
  'main/events/brivora.test.ts',
  // The programs tar and fpcalc
  'main/shell/updates/updates.test.ts',
  'main/duplicates/fingerprints/fingerprints.test.ts',
  // A process for each test file: there, all share one
  'main/diagnostics/diagnostics.test.ts',
];
