import { create } from 'zustand';

/** The element of the floating video window. A video entry plays through it. */
const useVideoSlot = create(() => ({ element: null as HTMLVideoElement | null }));

export const useVideoElement = () => useVideoSlot(({ element }) => element);

export function setVideoElement(element: HTMLVideoElement | null): void {
  useVideoSlot.setState({ element });
}
