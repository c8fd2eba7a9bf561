import { create } from 'zustand';

/** The element of the floating video window, while there is one. A video entry plays through it. */
export const useVideoElement = create(() => ({ element: null as HTMLVideoElement | null }));

export function setVideoElement(element: HTMLVideoElement | null): void {
  useVideoElement.setState({ element });
}
