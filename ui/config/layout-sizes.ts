/** Sizes that several parts of the frame share, in pixels. */
export const DRAWER_WIDTH = 260;
export const MINI_DRAWER_WIDTH = 60;
export const HEADER_HEIGHT = 60;

/** How many entries the menu shows side by side when it lies across the window. */
export const HORIZONTAL_MAX_ITEMS = 7;
