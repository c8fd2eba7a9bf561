import { useLayoutEffect, useRef } from 'react';
import type { WaveformFrame } from '../geometry/view';
import type { Scene } from './scene';

export interface LayerProps {
  scene: Scene;
  /** CSS pixels. */
  width: number;
  height: number;
}

/** Draws on a canvas that is empty and as large as the pixels of the screen allow. */
export type PaintLayer = (context: CanvasRenderingContext2D, frame: WaveformFrame, ratio: number) => void;

export function CanvasLayer({ scene, width, height, paint }: LayerProps & { paint: PaintLayer }) {
  const canvas = useRef<HTMLCanvasElement>(null);

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    return scene.add((frame) => {
      const ratio = window.devicePixelRatio || 1;
      fitCanvas(context.canvas, Math.round(width * ratio), Math.round(height * ratio));
      context.clearRect(0, 0, context.canvas.width, context.canvas.height);
      paint(context, frame, ratio);
    });
  }, [scene, width, height, paint]);

  return <canvas ref={canvas} style={{ position: 'absolute', inset: 0, width, height, pointerEvents: 'none' }} />;
}

/** Setting a size, even the same, throws away what is drawn. */
export function fitCanvas(canvas: HTMLCanvasElement | OffscreenCanvas, width: number, height: number): void {
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
}
