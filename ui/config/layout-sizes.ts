/** Sizes that several parts of the frame share, in pixels. */
export const DRAWER_WIDTH = 260;
export const MINI_DRAWER_WIDTH = 60;
export const HEADER_HEIGHT = 60;
