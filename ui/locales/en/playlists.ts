/**
 * Has no texts: the exported object is empty.
 */
export default {};
