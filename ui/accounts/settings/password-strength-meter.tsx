/*
 * Rates a password as it is typed, with a named level, a bar and a list of requirements. The score
 * picks the label and colour through passwordStrengthLevel and also sets the width of the bar,
 * while the list tests the password on its own against the NEW_PASSWORD patterns.
 */
import Box from '@mui/material/Box';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useText } from '../../locales/use-text';
import { NEW_PASSWORD } from '../new-password';
import { passwordStrengthLevel, passwordStrengthScore } from '../password-strength';
import { type Requirement, RequirementList } from './requirement-list';

/**
 * Each label is a message key and is ticked when all of its patterns match, so the letters line
 * needs both an uppercase and a lowercase letter.
 */
const REQUIREMENTS: Requirement[] = [
  { label: '8+ characters', patterns: [NEW_PASSWORD.length] },
  { label: 'Uppercase and lowercase letters', patterns: [NEW_PASSWORD.uppercase, NEW_PASSWORD.lowercase] },
  { label: 'At least one number', patterns: [NEW_PASSWORD.digit] },
  { label: 'At least one special character', patterns: [NEW_PASSWORD.special] },
];

/** How strong a new password is, and what it still needs. Shows nothing before the first character. */
export function PasswordStrengthMeter({ password }: { password: string }) {
  const text = useText();
  if (!password) return null;
  // Each point is worth a fifth of the bar: 3 gives a width of 60% and 5 fills it.
  const score = passwordStrengthScore(password);
  const { label, color } = passwordStrengthLevel(score);
  return (
    <Box>
      <Stack direction="row" sx={{ justifyContent: 'space-between' }}>
        <Typography variant="caption">{text('Password Strength')}</Typography>
        <Typography variant="caption" role="status" sx={{ color }}>
          {text(label)}
        </Typography>
      </Stack>
      <Box sx={{ height: 8, my: 1, borderRadius: 1, bgcolor: 'action.hover', overflow: 'hidden' }}>
        <Box sx={{ height: '100%', width: `${score * 20}%`, bgcolor: color, transition: 'width 0.2s' }} />
      </Box>
      <Typography variant="caption">{text('Password must contain:')}</Typography>
      <RequirementList requirements={REQUIREMENTS} password={password} />
    </Box>
  );
}
