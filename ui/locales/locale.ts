type Tables = typeof import('./en');

/** Every text of the window has a key, in the table of its feature. */
export type MessageKey = { [Feature in keyof Tables]: keyof Tables[Feature] }[keyof Tables];
export type Messages = Record<MessageKey, string>;
export type Locale = 'en' | 'fr';

/** The language a window speaks before anybody has chosen one. */
export function systemLocale(): Locale {
  return navigator.language.startsWith('fr') ? 'fr' : 'en';
}

export async function loadLocaleMessages(locale: string | undefined): Promise<Messages> {
  const isFrench = locale === 'fr';
  const tables: Record<keyof Tables, Record<string, string>> = isFrench ? await import('./fr') : await import('./en');
  const messages = Object.values(tables).flatMap(Object.entries<string>);
  return Object.fromEntries(isFrench ? messages.map(withFirmBlanks) : messages) as Messages;
}

/** French writes a blank before these signs, at which no line may break. Two colons begin the format of a number. */
export function withFirmBlanks([key, text]: [string, string]): [string, string] {
  return [key, text.replace(/ (?=[?!;»%]|:(?!:))|(?<=«) /g, '\u00a0')];
}

declare global {
  namespace FormatjsIntl {
    /** A text that no table holds is refused by the compiler. */
    interface Message {
      ids: MessageKey;
    }
  }
}
