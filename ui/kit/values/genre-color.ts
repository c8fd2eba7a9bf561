/** The same colour for the same genre, wherever it stands. */
export function genreColor(name: string): string {
  let hash = 0;
  for (let index = 0; index < name.length; index++) hash = (Math.imul(hash, 31) + name.charCodeAt(index)) | 0;
  return `hsl(${Math.abs(hash) % 360}, 60%, 58%)`;
}
