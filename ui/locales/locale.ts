import type { MessageKey } from './en';

export type { MessageKey };
export type Locale = 'en' | 'fr';
export type Messages = Record<MessageKey, string>;

/** The language a window speaks before anybody has chosen one. */
export function systemLocale(): Locale {
  return navigator.language.startsWith('fr') ? 'fr' : 'en';
}

export async function loadLocaleMessages(locale: string | undefined): Promise<Messages> {
  const table = locale === 'fr' ? await import('./fr') : await import('./en');
  return table.default;
}

declare global {
  namespace FormatjsIntl {
    /** A text that no table holds is refused by the compiler. */
    interface Message {
      ids: MessageKey;
    }
  }
}
