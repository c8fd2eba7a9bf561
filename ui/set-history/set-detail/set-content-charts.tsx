import type { DecadeShare, GenreShare } from '../../../common/set-history';
import { Bars } from '../../kit/charts/bars';
import { Donut } from '../../kit/charts/donut';
import { decadeName } from '../../kit/decade-name';
import { genreColor } from '../../kit/genre-color';
import { ListMessage } from '../../kit/list-message';
import { TitledCard } from '../../kit/titled-card';
import { useText } from '../../locales/use-text';

const GENRES_SHOWN = 10;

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
