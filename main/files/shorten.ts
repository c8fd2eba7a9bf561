/** The start of a text that takes up no more than so many bytes. Cuts no character in two. */
export function shorten(text: string, bytes: number): string {
  let start = '';
  for (const character of text) {
    if (Buffer.byteLength(start + character) > bytes) break;
    start += character;
  }
  return start;
}
