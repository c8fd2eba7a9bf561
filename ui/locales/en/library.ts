/**
 * An empty set of texts; spreading it into another object adds nothing.
 */
export default {};
