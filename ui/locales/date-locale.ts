const SYSTEM_LOCALE = new Intl.DateTimeFormat().resolvedOptions().locale;

export function windowLanguage(): string {
  return globalThis.document?.documentElement.lang || 'en';
}

/** How the window's language writes dates: in the way of the user's country when the system speaks that language too. */
export function dateLocale(): string {
  const language = windowLanguage();
  return SYSTEM_LOCALE.startsWith(language) ? SYSTEM_LOCALE : language;
}
