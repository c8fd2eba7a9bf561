/*
 * Draws the small chips that tell how alike files sound, one for a whole card and one for a single
 * file. Both hand their score to SoundChip, which sets data-match from levelOf.
 */
import GraphicEqRounded from '@mui/icons-material/GraphicEqRounded';
import { SIMILAR_SOUND } from '../../common/audio-matches';
import { useText } from '../locales/use-text';
import type { DuplicateCard } from './cards';

/** From this score on they are taken for the same recording. */
const SAME_SOUND = 85;

/**
 * Both bounds belong to the higher level: 85 is 'high', and exactly SIMILAR_SOUND is 'medium'.
 */
export function levelOf(score: number): 'high' | 'medium' | 'low' {
  if (score >= SAME_SOUND) return 'high';
  return score >= SIMILAR_SOUND ? 'medium' : 'low';
}

/** Tells how sure the sound makes it that these are duplicates. */
export function CardMatchChip({ audioMatchCount, metadataOnlyCount = 0, maxFingerprintScore }: DuplicateCard) {
  const text = useText();
  // Zero and undefined differ: zero means that only the metadata matched, while undefined means
  // that the card has no count and gets the plain label further down.
  if (audioMatchCount === 0) {
    return (
      <span className="fact" title={text('duplicates.metadata-only-hint')}>
        {text('duplicates.metadata-only')}
      </span>
    );
  }
  if (maxFingerprintScore === undefined) return null;
  // Rounded for the text only. SoundChip gets the exact score, so 84.6 reads as 85 but is not
  // 'high'.
  const score = Math.round(maxFingerprintScore);
  if (audioMatchCount === undefined) {
    const hint = text('duplicates.fingerprint-match', { score });
    return <SoundChip score={maxFingerprintScore} label={text('duplicates.audio-match')} hint={hint} />;
  }
  return (
    <SoundChip
      score={maxFingerprintScore}
      label={text(metadataOnlyCount > 0 ? 'duplicates.audio-and-metadata' : 'duplicates.audio', {
        audio: audioMatchCount,
        metadata: metadataOnlyCount,
      })}
      hint={text('duplicates.best-audio-match', { score })}
    />
  );
}

/** Only for a file that sounds like another one. */
export function FileMatchChip({ score = 0 }: { score: number | undefined }) {
  const text = useText();
  // A file without a score counts as 0 here.
  if (score < SIMILAR_SOUND) return null;
  const hint = text('duplicates.fingerprint-match', { score: Math.round(score) });
  return <SoundChip score={score} label={`${Math.round(score)}%`} hint={hint} />;
}

function SoundChip({ score, label, hint }: { score: number; label: string; hint: string }) {
  return (
    <span className="fact" data-match={levelOf(score)} title={hint}>
      <GraphicEqRounded />
      {label}
    </span>
  );
}
