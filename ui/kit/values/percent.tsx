import { FormattedNumber } from 'react-intl';

/** A share of 0 to 100 in whole percent, as the window's language writes it. */
export function Percent({ value }: { value: number }) {
  return <FormattedNumber value={value / 100} style="percent" />;
}
