/**
 * One English label, for confirming, under a key without a prefix.
 */
export default {
  confirm: 'Confirm',
};
