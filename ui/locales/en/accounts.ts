/** The account screens' texts. Each is its own key, since rules and errors carry theirs as words. */
const texts = [
  'Access Denied',
  "You don't have the required permissions to access this page.",
  'Required roles: {list}',
  'Required permissions: {list}',
  'Go Back',
  'Go to Dashboard',
] as const;

type AccountText = (typeof texts)[number];

export default Object.fromEntries(texts.map((text) => [text, text])) as { [Text in AccountText]: Text };
