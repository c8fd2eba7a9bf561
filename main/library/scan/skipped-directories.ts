const NEVER_MUSIC = new Set(['node_modules', '__pycache__', '$recycle.bin', 'system volume information', 'lost+found']);
/** macOS shows these folders as single files. */
const MAC_PACKAGE =
  /\.(app|framework|bundle|plugin|kext|xcodeproj|(photos|music|tv|ap|imovie|lr)library|fcpbundle|pvm|vmwarevm)$/;

/** Whether a scan passes over a directory, and in it over everything. */
export function shouldSkipDirectory(name: string, parent: string, platform = process.platform): boolean {
  const folder = name.toLowerCase();
  const isDeletedFolder = folder === 'deleted' && parent.toLowerCase() === 'harbenlow';
  return isDeletedFolder || NEVER_MUSIC.has(folder) || (platform === 'darwin' && MAC_PACKAGE.test(folder));
}
