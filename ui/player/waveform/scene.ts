import type { WaveformFrame } from '../geometry/view';

type DrawLayer = (frame: WaveformFrame) => void;

/** The layers of the waveform. They are drawn past React, so that nothing is rendered anew while the music plays. */
export class Scene {
  readonly #layers = new Set<DrawLayer>();
  /** What is shown now. A pointer on the waveform means moments of it. */
  frame: WaveformFrame = { duration: 0, playhead: 0 };

  /** Draws a layer now and whenever the view moves. Returns the way to take it out. */
  add(layer: DrawLayer): () => void {
    this.#layers.add(layer);
    layer(this.frame);
    return () => void this.#layers.delete(layer);
  }

  /** Draws nothing while all stays at its place: over a whole track, the playhead needs many frames for a pixel. */
  show(frame: WaveformFrame): void {
    const { view, duration, playhead } = this.frame;
    const hasMoved =
      frame.playhead !== playhead || frame.duration !== duration || frame.view?.startTime !== view?.startTime;
    this.frame = frame;
    if (hasMoved) for (const layer of this.#layers) layer(frame);
  }
}
