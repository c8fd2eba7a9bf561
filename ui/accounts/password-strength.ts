const LEVELS = [
  { label: 'Poor', color: 'error.main' },
  { label: 'Poor', color: 'error.main' },
  { label: 'Weak', color: 'warning.main' },
  { label: 'Normal', color: 'warning.dark' },
  { label: 'Good', color: 'success.main' },
  { label: 'Strong', color: 'success.dark' },
] as const;

/** One point each for: more than 5 characters, more than 7, a digit, a special character, letters of both cases. */
export function passwordStrengthScore(password: string): number {
  const points = [
    password.length > 5,
    password.length > 7,
    /[0-9]/.test(password),
    /[!#@$%^&*)(+=._-]/.test(password),
    /[a-z]/.test(password) && /[A-Z]/.test(password),
  ];
  return points.filter(Boolean).length;
}

export function passwordStrengthLevel(score: number): (typeof LEVELS)[number] {
  return LEVELS[score] ?? LEVELS[0];
}
