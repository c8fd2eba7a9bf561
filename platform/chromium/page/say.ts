import { type Wording, wordsOf } from '../../../common/shell-texts';

/** In the page's language. */
export const say = (wording: Wording): string => wordsOf(wording, document.documentElement.lang);
