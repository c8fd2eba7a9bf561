/** Windows takes these names for devices, whatever follows their first dot. */
export const DEVICE_NAME = /^(?:con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i;
