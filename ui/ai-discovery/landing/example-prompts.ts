/** Sent as they stand, so they are in the language that the service knows best. */
export const AI_EXAMPLE_PROMPTS = [
  '60-minute wedding reception, modern pop and country, no explicit lyrics',
  '2-hour club peak, hip-hop and top-40, mixed recognition',
  'Cocktail hour for a corporate event, jazz and lounge, intimate vibe',
  'Current HipHop',
  '90s Hits',
];
