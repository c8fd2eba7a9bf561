/** The keys of the wheel as it is drawn: the number 12 at the top, on from there clockwise, major keys outside. */

interface WheelKey {
  key: string;
  /** As musicians name it. */
  musicalKey: string;
  /** Degrees clockwise from straight up. */
  angle: number;
  ring: 'outer' | 'inner';
}

/** From 12 on: the major key of a number and its minor one. */
const MUSICAL_KEYS = [
  ['E', 'D♭'],
  ['B', 'A♭'],
  ['F♯', 'E♭'],
  ['D♭', 'B♭'],
  ['A♭', 'F'],
  ['E♭', 'C'],
  ['B♭', 'G'],
  ['F', 'D'],
  ['C', 'A'],
  ['G', 'E'],
  ['D', 'B'],
  ['A', 'F♯'],
];

export const CAMELOT_WHEEL: WheelKey[] = MUSICAL_KEYS.flatMap(([major, minor], place): WheelKey[] => {
  const number = place || 12;
  const angle = place * 30;
  return [
    { key: `${number}B`, musicalKey: `${major} Major`, angle, ring: 'outer' },
    { key: `${number}A`, musicalKey: `${minor} Minor`, angle, ring: 'inner' },
  ];
});

export const WHEEL_SIZE = 400;
export const WHEEL_CENTRE = WHEEL_SIZE / 2;
const RINGS = {
  inner: { from: 65, to: 110, label: 87 },
  outer: { from: 110, to: 155, label: 132.5 },
};

function pointAt(angle: number, radius: number): { x: number; y: number } {
  const radians = (angle * Math.PI) / 180;
  return { x: WHEEL_CENTRE + radius * Math.sin(radians), y: WHEEL_CENTRE - radius * Math.cos(radians) };
}

export function segmentOutline({ angle, ring }: WheelKey): string {
  const { from, to } = RINGS[ring];
  const corner = (side: number, radius: number) => {
    const { x, y } = pointAt(angle + side * 15, radius);
    return `${x.toFixed(2)} ${y.toFixed(2)}`;
  };
  return [
    `M ${corner(-1, from)} L ${corner(-1, to)}`,
    `A ${to} ${to} 0 0 1 ${corner(1, to)}`,
    `L ${corner(1, from)}`,
    `A ${from} ${from} 0 0 0 ${corner(-1, from)} Z`,
  ].join(' ');
}

export const labelPlace = ({ angle, ring }: WheelKey) => pointAt(angle, RINGS[ring].label);

/** The more tracks a key has, the stronger its segment; one without any is a shadow. */
export function segmentOpacity(count: number, allCounts: number[]): number {
  if (count === 0) return 0.05;
  const counts = allCounts.filter((other) => other > 0);
  const [smallest, largest] = [Math.min(...counts), Math.max(...counts)];
  return smallest === largest ? 1 : 0.4 + (0.6 * (count - smallest)) / (largest - smallest);
}
