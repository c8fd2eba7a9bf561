/** The DJ programs that the application reads and writes, by the name it keeps them under. */
export type DjProgramSlug = 'serato' | 'virtualdj' | 'djay';
