/** Serialised by a browser, so that every value stands in double quotes. */
const FIELD = /<input\b(?:[^">]|"[^"]*")*>/gi;
const SECRET = /\btype="?hidden|passw|\bpwd\b|\bname="?pass\b/i;

/**
 * A page without what its user must not share: passwords, and the tokens that sites hide in their forms. Every page that
 * leaves the computer goes through here.
 */
export function withoutTypedValues(html: string): string {
  return html.replace(FIELD, (field) =>
    SECRET.test(field) ? field.replace(/(\svalue=)(?:"[^"]*"|[^\s">]+)/gi, '$1""') : field,
  );
}
