/** For tests whose folders lie on the drive that never leaves. */
export const volumes = { drives: { isReplaced: async () => false } };
