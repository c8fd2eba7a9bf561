/** The values of one parameter, a JSON list. A statement stays the same then, whatever their number. */
export const LISTED = '(SELECT value FROM json_each(?))';
