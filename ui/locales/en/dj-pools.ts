/**
 * An empty set of texts, so no key can be found through it.
 */
export default {};
