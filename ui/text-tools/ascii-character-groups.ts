/** What the conversion to plain characters can leave alone. Each group is also its label: what becomes of its letters. */
export const ASCII_CHARACTER_GROUPS = [
  'á à â ã ä → a',
  'å → a',
  'é è ê ë → e',
  'í ì î ï → i',
  'ó ò ô õ ö → o',
  'ú ù û ü → u',
  'ý ÿ → y',
  'ñ → n',
  'ç → c',
  'æ → ae',
  'œ → oe',
  'ß → ss',
  'ø → o',
  'ð → d',
  'þ → th',
  'đ → d',
  'ł → l',
  'š ş → s',
  'ž ź ż → z',
  'č ć → c',
  'ř → r',
] as const;

export type AsciiCharacterGroup = (typeof ASCII_CHARACTER_GROUPS)[number];

export function charactersOf(group: AsciiCharacterGroup): string[] {
  return group.slice(0, group.indexOf(' →')).split(' ');
}
