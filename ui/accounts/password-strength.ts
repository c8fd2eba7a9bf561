import { NEW_PASSWORD } from './new-password';

/** Green, and a good word, are for what the forms accept: all points. */
const LEVELS = [
  { label: 'Poor', color: 'error.main' },
  { label: 'Poor', color: 'error.main' },
  { label: 'Weak', color: 'warning.main' },
  { label: 'Weak', color: 'warning.main' },
  { label: 'Weak', color: 'warning.main' },
  { label: 'Strong', color: 'success.dark' },
] as const;

/** From 0 to 5. All points go to every password that the forms accept, and to no other. */
export function passwordStrengthScore(password: string): number {
  const { length, uppercase, lowercase, digit, special } = NEW_PASSWORD;
  const points = [
    password.length > 5,
    length.test(password),
    digit.test(password),
    special.test(password),
    lowercase.test(password) && uppercase.test(password),
  ];
  return points.filter(Boolean).length;
}

export function passwordStrengthLevel(score: number): (typeof LEVELS)[number] {
  return LEVELS[score] ?? LEVELS[0];
}
