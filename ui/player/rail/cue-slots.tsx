/*
 * Shows one bank of cue slots, and a button for each bank where the program has more than one. The
 * chosen bank lives in the preferences store, and the index of each slot follows from the bank and
 * the place in it.
 */
import Box from '@mui/material/Box';
import { useEffect } from 'react';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { usePlayerMarkers } from '../markers/player-markers';
import { CUE_BANK_SIZE, DJ_APP_LIMITS } from '../markers/use-dj-cue-points';
import { CueSlot } from './cue-slot';

/** The eight cue points that the digit keys mean, and the way to the others where a program has more. */
export function CueSlots() {
  const text = useText();
  const { cuePoints } = usePlayerMarkers();
  const { selectedDjApp, cueBank, setCueBank } = useDjPreferencesStore();
  // Runs on mounting. The rail keys its content by track and program, so a change of either mounts
  // this anew and leads back to the first bank.
  useEffect(() => setCueBank(0), [setCueBank]);

  // With no program chosen there is a single bank, and so no bank buttons.
  const maxCuePoints = selectedDjApp ? DJ_APP_LIMITS[selectedDjApp].maxCuePoints : CUE_BANK_SIZE;
  const banks = Array.from({ length: Math.ceil(maxCuePoints / CUE_BANK_SIZE) }, (_, bank) => {
    // With eight to a bank, bank 1 covers the indexes 8 to 15; its button reads B, and its title
    // counts from 9 to 16.
    const first = bank * CUE_BANK_SIZE;
    const isEmpty = !cuePoints.some(({ index }) => index >= first && index < first + CUE_BANK_SIZE);
    const slots = { letter: String.fromCharCode(65 + bank), first: first + 1, last: first + CUE_BANK_SIZE };
    return { bank, letter: slots.letter, title: text(isEmpty ? 'rail.empty-bank' : 'rail.bank', slots) };
  });

  return (
    <Box sx={{ display: 'flex', gap: 0.75 }}>
      {banks.length > 1 && (
        <Box className="banks">
          {banks.map(({ bank, letter, title }) => (
            <button
              key={bank}
              type="button"
              title={title}
              aria-pressed={bank === cueBank}
              onClick={() => {
                setCueBank(bank);
                analytics.logPlayerCueBankSwitch(bank);
              }}
            >
              {letter}
            </button>
          ))}
        </Box>
      )}
      <Box className="cues">
        {Array.from({ length: CUE_BANK_SIZE }, (_, place) => {
          // Cues are matched by their own index and not by their place in the list, so gaps stay
          // empty slots. Place 2 of bank 1 is index 10.
          const index = cueBank * CUE_BANK_SIZE + place;
          return <CueSlot key={index} index={index} cue={cuePoints.find((cue) => cue.index === index)} />;
        })}
      </Box>
    </Box>
  );
}
