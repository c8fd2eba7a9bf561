/** Stands for two files, the smaller path first. No path holds the character between them. */
export function pairKey(track1Path: string, track2Path: string): string {
  return `${track1Path}\0${track2Path}`;
}
