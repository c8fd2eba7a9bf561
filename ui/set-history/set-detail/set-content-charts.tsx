/*
 * Draws what a set was made of: its genres as a donut and its decades as bars. Both charts take
 * shares that are already counted, and label each with its number of plays and its percentage.
 */
import type { DecadeShare, GenreShare } from '../../../common/set-history';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { Bars } from '../../kit/charts/bars';
import { Donut } from '../../kit/charts/donut';
import { decadeName } from '../../kit/values/decade-name';
import { genreColor } from '../../kit/values/genre-color';
import { useText } from '../../locales/use-text';

/**
 * Genres past the tenth are left out, not merged into a rest.
 */
const GENRES_SHOWN = 10;

/**
 * The slices are the first ten in the order given. Their percentages are not worked out again, so
 * with 12 genres the ones shown may add up to less than 100.
 */
export function SetGenreChart({ genres }: { genres: GenreShare[] }) {
  const text = useText();
  return (
    <TitledCard title={text('set.genres')}>
      {genres.length > 0 ? (
        <Donut
          legend="beside"
          slices={genres.slice(0, GENRES_SHOWN).map(({ genre, count, percentage }) => ({
            label: genre,
            value: count,
            text: text('play-share', { count, percent: percentage }),
            color: genreColor(genre),
          }))}
        />
      ) : (
        <ListMessage>{text('set.no-genres')}</ListMessage>
      )}
    </TitledCard>
  );
}

/**
 * Each decade given becomes a bar, in the order of the list.
 */
export function SetEraChart({ eras }: { eras: DecadeShare[] }) {
  const text = useText();
  return (
    <TitledCard title={text('set.eras')}>
      <Bars
        name={text('plays')}
        areLabelsSlanted
        yLabel={text('plays-axis')}
        bars={eras.map(({ decade, count, percentage }) => ({
          label: decadeName(decade, text),
          value: count,
          text: text('play-share', { count, percent: percentage }),
        }))}
      />
    </TitledCard>
  );
}
