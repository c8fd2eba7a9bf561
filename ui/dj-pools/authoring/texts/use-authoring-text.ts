import { useMemo } from 'react';
import { createIntl, useIntl } from 'react-intl';
import { type MessageKey, type Messages, withFirmBlanks } from '../../../locales/locale';
import english from './en';
import french from './fr';

export type AuthoringKey = keyof typeof english;
type AuthoringText = (key: AuthoringKey, values?: Record<string, string | number>) => string;

/** The texts of the makers' tools, in the window's language. They stand apart, so that a release has none of them. */
export function useAuthoringText(): AuthoringText {
  const { locale } = useIntl();
  return useMemo(() => {
    const messages = locale === 'fr' ? Object.fromEntries(Object.entries(french).map(withFirmBlanks)) : english;
    const { formatMessage } = createIntl({ locale, messages: messages as Record<string, string> as Messages });
    return (key, values) => formatMessage({ id: key as string as MessageKey }, values);
  }, [locale]);
}
