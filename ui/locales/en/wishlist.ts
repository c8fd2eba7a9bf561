/**
 * An empty set of English texts, whose key type is never, so a translation checked against it must
 * be empty too.
 */
export default {};
