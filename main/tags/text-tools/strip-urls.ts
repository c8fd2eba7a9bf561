import { cleanEmptyBrackets } from './empty-brackets';

/** The ends of the addresses that turn up in tags. */
const DOMAIN_ENDINGS =
  `com org net io co me info biz pro app dev xyz online site web tech store shop club live music band
  dj audio fm radio media tv video stream us uk ca au de fr es it nl be at ch se no dk fi pl cz pt ie gr hu ro bg hr sk
  si lt lv ee is lu mt cy ru jp cn kr br mx ar cl in za nz sg hk tw th ph my id vn co.uk co.nz co.za co.jp co.kr co.in
  co.id co.th com.au com.br com.mx com.ar com.co com.sg com.hk com.tw com.ph com.my org.uk org.au net.au gov.uk`
    .split(/\s+/)
    .sort((one, other) => other.length - one.length)
    .join('|')
    .replaceAll('.', '\\.');

/** "feat.DJ Snake" is no address, nor is "03.In My Mind". */
const NO_DOMAINS = 'feat|ft|vs|mr|mrs|ms|dr|st|prod|pres|pt|vol|\\d{1,2}';

const EMAIL = `(?<![\\w.+-])[\\w.+-]+@(?:[\\w-]+\\.)+(?:${DOMAIN_ENDINGS})\\b`;
/** A bracket that an address stands in does not belong to it. */
const REST = '(?:[^\\s()[\\]{}<>]|\\([^\\s()]*\\))';
const BARE_DOMAIN = `\\b(?!(?:${NO_DOMAINS})\\.)\\w[\\w.-]*\\.(?:${DOMAIN_ENDINGS})\\b${REST}*`;
const ADDRESS = new RegExp(`(?<email>${EMAIL})|https?://${REST}+|www\\.${REST}+|${BARE_DOMAIN}`, 'gi');
/** A name on a social network. */
const HANDLE = /(?<![\w.+-])@\w[\w.]*/g;

function containsUrlOrEmail(text: string, areEmailsCounted: boolean): boolean {
  return [...text.matchAll(ADDRESS)].some(({ groups }) => areEmailsCounted || !groups?.email);
}

/** Takes web addresses out of a text, or empties one that holds any. */
export function stripUrls(text: string, mode: 'remove-url' | 'clear-tag', stripEmails = true): string {
  if (!containsUrlOrEmail(text, stripEmails)) return text;
  if (mode === 'clear-tag') return '';
  const rest = text
    .replace(ADDRESS, (address, email?: string) => (email && !stripEmails ? address : ''))
    .replace(HANDLE, '');
  const stripped = cleanEmptyBrackets(rest)
    // What stood on both sides of the address.
    .replace(/(\s[/|\\-])(?:\1)+(?=\s)/g, '$1')
    .replace(/^[/|\\\s-]+|[/|\\\s-]+$/g, '');
  return stripped.length > 1 && /[\p{L}\p{N}]/u.test(stripped) ? stripped : '';
}
