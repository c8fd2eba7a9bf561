import { type ReactNode, useEffect, useState } from 'react';
import { IntlProvider } from 'react-intl';
import { useAppConfig } from '../config/app-config';
import { loadLocaleMessages, type Messages } from './locale';

/** Shows nothing until the first table is there; a later table replaces the one in use once it has arrived. */
export function LocaleProvider({ children }: { children: ReactNode }) {
  const { i18n } = useAppConfig();
  const [messages, setMessages] = useState<Messages>();

  useEffect(() => {
    let current = true;
    void loadLocaleMessages(i18n).then((table) => current && setMessages(table));
    document.documentElement.lang = i18n ?? 'en';
    return () => {
      current = false;
    };
  }, [i18n]);

  if (!messages) return null;
  return (
    <IntlProvider locale={i18n ?? 'en'} defaultLocale="en" messages={messages}>
      {children}
    </IntlProvider>
  );
}
