/**
 * Adds no keys to the table that `index.ts` spreads together.
 */
export default {} as const;
