/** The style of an icon that tells of something going on. */
export const TURNING = { '@keyframes turn': { to: { rotate: '1turn' } }, animation: 'turn 1s linear infinite' };
