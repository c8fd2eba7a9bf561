/** Beyond this, a text is no tag but a damaged file or a joke, and would slow down every list that holds it. */
export const LONGEST_TEXT = 64 * 1024;
