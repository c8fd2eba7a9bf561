import { type MotionProps, motion, useCycle } from 'motion/react';
import type { ReactNode } from 'react';

interface Props {
  children: ReactNode;
  type?: 'scale' | 'rotate' | 'slide';
  direction?: 'up' | 'down' | 'left' | 'right';
  /** How far a slide goes. */
  offset?: number;
  scale?: number | { hover: number; tap: number };
  disabled?: boolean;
}

/** Moves a button while the pointer is over it or presses it. */
export function AnimateButton({
  children,
  type = 'scale',
  direction = 'right',
  offset = 10,
  scale = { hover: 1.05, tap: 0.954 },
  disabled = false,
}: Props) {
  const restsMoved = direction === 'up' || direction === 'left';
  const [position, togglePosition] = useCycle(restsMoved ? offset : 0, restsMoved ? 0 : offset);

  const { hover, tap } = typeof scale === 'number' ? { hover: scale, tap: scale } : scale;
  const axis = direction === 'up' || direction === 'down' ? 'y' : 'x';
  const animations: Record<NonNullable<Props['type']>, MotionProps> = {
    scale: { whileHover: { scale: hover }, whileTap: { scale: tap } },
    rotate: { animate: { rotate: 360 }, transition: { repeat: Number.POSITIVE_INFINITY, duration: 2, ease: 'linear' } },
    slide: {
      animate: { [axis]: position },
      onHoverStart: () => togglePosition(),
      onHoverEnd: () => togglePosition(),
    },
  };
  return (
    // The frame around the button is no stop of the Tab key of its own.
    <motion.div tabIndex={-1} {...(!disabled && animations[type])}>
      {children}
    </motion.div>
  );
}
