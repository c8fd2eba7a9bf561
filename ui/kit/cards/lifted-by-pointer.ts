/** The style of a card that can be clicked as a whole. */
export const LIFTED_BY_POINTER = {
  transition: 'translate 0.15s, box-shadow 0.15s',
  '&:hover, &:focus-visible': { translate: '0 -2px', boxShadow: 'var(--mui-shadows-4)' },
};
