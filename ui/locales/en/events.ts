/**
 * Holds no texts; its default export is an object without entries.
 */
export default {};
