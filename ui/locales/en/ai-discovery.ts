/**
 * An empty set of texts: importing it gives an object without keys.
 */
export default {};
