/*
 * Lets the user pick a preferred language, keeps it in the browser's local storage and passes it
 * on to the application. The selection lives in component state until it is saved; the stored
 * value, or the application's current language where none is stored, supplies both the first
 * selection and the one that Cancel restores.
 */
import Button from '@mui/material/Button';
import FormControl from '@mui/material/FormControl';
import FormHelperText from '@mui/material/FormHelperText';
import InputLabel from '@mui/material/InputLabel';
import MenuItem from '@mui/material/MenuItem';
import Select from '@mui/material/Select';
import Stack from '@mui/material/Stack';
import { useState } from 'react';
import { useAppConfig } from '../../config/app-config';
import { MainCard } from '../../kit/cards/main-card';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { useNotice } from '../use-notice';

const STORAGE_KEY = 'preferredLanguage';

const LANGUAGES = {
  en: 'English',
  es: 'Spanish',
  fr: 'French',
  de: 'German',
  it: 'Italian',
  pt: 'Portuguese',
  ja: 'Japanese',
  zh: 'Chinese',
  ko: 'Korean',
} as const;

type Language = keyof typeof LANGUAGES;

export default function TabSettings() {
  const { i18n = 'en', onChangeLocalization } = useAppConfig();
  // Read at call time, so that Cancel sees what the last save wrote. Before the first save getItem
  // gives null and the configured language counts.
  const stored = () => (localStorage.getItem(STORAGE_KEY) as Language | null) ?? i18n;
  const [language, setLanguage] = useState<Language>(stored);
  const notify = useNotice('bottom');
  const text = useText();

  // Storage comes first because setItem can throw, for instance when the quota is full; then
  // neither the display nor the analytics hears of a choice that was not kept.
  function save() {
    try {
      localStorage.setItem(STORAGE_KEY, language);
    } catch {
      notify('Failed to save settings', 'error');
      return;
    }
    // The other choices are stored and logged without switching the display: picking "ja" stores
    // "ja" and leaves the interface as it is.
    if (language === 'en' || language === 'fr') onChangeLocalization(language);
    analytics.logSettingsChanged('language', language);
    notify('Settings saved successfully', 'success');
  }

  return (
    <MainCard title={text('Language Settings')}>
      <Stack spacing={3} sx={{ maxWidth: 400 }}>
        <FormControl fullWidth>
          <InputLabel id="language-label">{text('Preferred Language')}</InputLabel>
          <Select
            id="language-select"
            labelId="language-label"
            label={text('Preferred Language')}
            value={language}
            onChange={(event) => setLanguage(event.target.value as Language)}
          >
            {Object.entries(LANGUAGES).map(([code, name]) => (
              <MenuItem key={code} value={code}>
                {text(name)}
              </MenuItem>
            ))}
          </Select>
          <FormHelperText>{text('Harbenlow speaks English and French.')}</FormHelperText>
        </FormControl>
        <Stack direction="row" spacing={2}>
          <Button variant="contained" onClick={save}>
            {text('Save Settings')}
          </Button>
          <Button variant="outlined" color="secondary" onClick={() => setLanguage(stored())}>
            {text('cancel')}
          </Button>
        </Stack>
      </Stack>
    </MainCard>
  );
}
