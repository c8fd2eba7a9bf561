const SYSTEM_LOCALE = new Intl.DateTimeFormat().resolvedOptions().locale;

export function windowLanguage(): string {
  return globalThis.document?.documentElement.lang || 'en';
}

/**
 * How dates are written: as the user's system does, unless another language was chosen here. A German or Brazilian user has
 * an English window because there is no other for them, and still reads 3/5 as the third of May.
 */
export function dateLocale(systemLocale = SYSTEM_LOCALE): string {
  const isFrench = windowLanguage() === 'fr';
  if (isFrench === systemLocale.startsWith('fr')) return systemLocale;
  return isFrench ? 'fr' : 'en-GB';
}
