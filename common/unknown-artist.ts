/** What services and we ourselves write where a song has no artist. It is nobody to search for. */
export const isUnknownArtist = (name: string): boolean => /^\s*unknown( artist)?\s*$/i.test(name);
