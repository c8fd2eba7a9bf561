import { type RefObject, useEffect, useRef } from 'react';
import { create } from 'zustand';

interface Feedback {
  kind: 'create' | 'move' | 'jump';
  markerType: 'cue' | 'loop';
  id: number;
  index: number;
}

interface MarkerFeedbackState {
  /** What was last done with a marker. Each time it counts as new, so that the marker answers each press. */
  feedback: (Feedback & { nonce: number }) | undefined;
  /** The list of the player's keys is shown. */
  legendOpen: boolean;
  emit(feedback: Feedback): void;
  setLegendOpen(open: boolean): void;
}

/** By then every animation is over. What appears later shows none. */
const FEEDBACK_MS = 500;
let emitted = 0;

export const useMarkerFeedbackStore = create<MarkerFeedbackState>((set) => ({
  feedback: undefined,
  legendOpen: false,
  emit(feedback) {
    emitted += 1;
    const shown = { ...feedback, nonce: emitted };
    set({ feedback: shown });
    setTimeout(() => set((state) => (state.feedback === shown ? { feedback: undefined } : state)), FEEDBACK_MS);
  },
  setLegendOpen: (legendOpen) => set({ legendOpen }),
}));

/** Moves the element that the reference is given to whenever something was just done with the marker. */
export function useMarkerPulse<Element extends HTMLElement>(
  marker: Pick<Feedback, 'markerType' | 'id'> | undefined,
  movement: PropertyIndexedKeyframes,
  timing: KeyframeAnimationOptions,
): RefObject<Element | null> {
  const element = useRef<Element>(null);
  const pulse = useMarkerFeedbackStore(({ feedback }) =>
    feedback && feedback.markerType === marker?.markerType && feedback.id === marker.id ? feedback.nonce : 0,
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each pulse moves it once.
  useEffect(() => {
    if (pulse) element.current?.animate(movement, timing);
  }, [pulse]);
  return element;
}
