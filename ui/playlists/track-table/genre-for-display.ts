/** Genres so broad that they say little. As a rule a better one stands beside them. */
const BROAD_GENRES = ['Funk / Soul', 'Stage & Screen', 'Folk, World, & Country', "Children's", 'Non-Music'];

/** The one genre that tells most of a song. */
export const genreForDisplay = (genres: readonly string[] | undefined): string | undefined =>
  genres?.find((genre) => !BROAD_GENRES.includes(genre)) ?? genres?.[0];
