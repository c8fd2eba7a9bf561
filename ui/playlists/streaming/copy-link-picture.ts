/*
 * Draws a small SVG of a service's window with three numbered steps and hands it back as a data
 * address that an image can take as its source. The two menu words come from the window's language
 * and are escaped before they go into the markup, while the colors go in as they are. Small
 * helpers return pieces of markup that one template puts at fixed places on a surface of 720 by
 * 400.
 */
import { useText } from '../../locales/use-text';
import type { StreamingSource } from '../sources';

const COLORS = { spotify: '#1db954', apple_music: '#fa4d64', tidal: '#33c6f4' };

/**
 * One pass over the text, so the "&" of a new reference is not escaped again: "R&B" becomes
 * "R&#38;B". Quotes stay as they are, so the result fits between tags but not inside an attribute.
 */
const escapeXml = (words: string): string => words.replace(/[<>&]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** The way to a playlist's link through the menus of a service, drawn with their words in the window's language. */
export function useCopyLinkPicture({ id, shortName }: StreamingSource): string {
  const text = useText();
  const [share, copy] = [text('streaming.how.share'), text(`streaming.how.copy-${shortName}`)].map(escapeXml);
  const color = COLORS[id];
  const bar = (x: number, y: number, width: number, height = 10) =>
    `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${height / 2}" fill="#54545e"/>`;
  const step = (x: number, y: number, number: number) =>
    `<circle cx="${x}" cy="${y}" r="13" fill="${color}"/><text x="${x}" y="${y + 5}" text-anchor="middle" font-weight="700" fill="#000">${number}</text>`;
  const panel = (x: number, y: number, width: number, height: number) =>
    `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="8" fill="#34343c" stroke="#4a4a54"/>`;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="720" height="400" font-family="Inter, sans-serif" font-size="15" fill="#fff">
    <rect width="720" height="400" rx="8" fill="#1c1c21"/>
    <rect x="32" y="32" width="120" height="120" rx="6" fill="${color}" fill-opacity="0.35"/>
    <path d="M80 112V68l36-8v44" fill="none" stroke="${color}" stroke-width="5"/>
    <circle cx="73" cy="112" r="9" fill="${color}"/><circle cx="109" cy="104" r="9" fill="${color}"/>
    ${bar(176, 62, 260, 22)}${bar(176, 104, 160)}${bar(176, 128, 100)}
    <circle cx="52" cy="190" r="18" fill="${color}"/><path d="m47 181 13 9-13 9z" fill="#000"/>
    <circle cx="104" cy="190" r="18" fill="none" stroke="${color}" stroke-width="2"/>
    <g fill="#fff"><circle cx="96" cy="190" r="2.5"/><circle cx="104" cy="190" r="2.5"/><circle cx="112" cy="190" r="2.5"/></g>
    ${step(136, 190, 1)}
    ${panel(88, 218, 250, 160)}${bar(108, 238, 120)}${bar(108, 270, 150)}
    <rect x="94" y="292" width="238" height="34" rx="5" fill="#4c4c57"/><text x="108" y="314">${share}</text>
    <path d="m288 303 6 6-6 6" fill="none" stroke="#fff" stroke-width="2"/>${step(314, 309, 2)}
    ${bar(108, 346, 90)}
    ${panel(342, 286, 346, 82)}
    <rect x="348" y="292" width="334" height="34" rx="5" fill="#4c4c57"/><text x="362" y="314">${copy}</text>
    ${step(664, 309, 3)}${bar(362, 342, 130)}
  </svg>`;
  // The encoding is needed: the colors hold "#", which would otherwise begin the fragment of the
  // address and cut the picture off there.
  return `data:image/svg+xml,${encodeURIComponent(picture)}`;
}
