/** For text in a colour of its own, which is darkened on a light page until it can be read. */
export const readableColor = (color: string) => `light-dark(color-mix(in oklab, ${color} 65%, black), ${color})`;
