/**
 * English labels for two general actions, cancelling and closing, under keys without a prefix.
 */
export default {
  cancel: 'Cancel',
  close: 'Close',
};
