/*
 * Draws a calendar with a row for each year and a column for each month, in which a stronger
 * colour means more sets. The months arrive as a flat list, and each place in the grid looks up
 * its own entry. The count of the busiest month is worked out once and handed to every cell, so
 * that all share one scale.
 */
import { styled } from '@mui/material/styles';
import { useIntl } from 'react-intl';
import type { MonthlyHeatmapCell } from '../../../common/set-history';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { useText } from '../../locales/use-text';
import { useMonthlyHeatmap } from '../set-history-queries';

const MOST_YEARS = 5;
/**
 * Counts from 1 to 12 like the month of a cell. Date and the array of names count from 0, hence
 * the subtractions below.
 */
const MONTHS = Array.from({ length: 12 }, (_, month) => month + 1);
/**
 * Keeps a month with few sets visible: 1 set against a most of 30 would give 0.03 and gets 0.2
 * instead.
 */
const WEAKEST = 0.2;
/** Up to this strength dark text can be read on the colour. */
const LIGHT_ENOUGH = 0.85;

export function SetsByMonthHeatmap() {
  const text = useText();
  return (
    <TitledCard title={text('heatmap')}>
      <Answer query={useMonthlyHeatmap()} placeholder={260}>
        {(months) =>
          months.length > 0 ? <Heatmap months={months} /> : <ListMessage>{text('heatmap.none')}</ListMessage>
        }
      </Answer>
    </TitledCard>
  );
}

function Heatmap({ months }: { months: MonthlyHeatmapCell[] }) {
  const { formatDate } = useIntl();
  // Newest first. A year without any entry gets no row, so 2023 may stand right above 2021.
  const years = [...new Set(months.map(({ year }) => year))].sort((one, other) => other - one).slice(0, MOST_YEARS);
  // Taken over all months, even those of years cut off above, so the busiest one may not be in
  // sight. An empty list would give -Infinity, but the caller draws this only when there are
  // months.
  const most = Math.max(...months.map(({ sets }) => sets));
  // The year 2000 merely completes the date, as only the month is formatted.
  const names = MONTHS.map((month) => formatDate(new Date(2000, month - 1), { month: 'short' }));
  return (
    <Calendar>
      <colgroup>
        <col width={40} />
      </colgroup>
      <thead>
        <tr>
          <td />
          {names.map((name) => (
            <th key={name} scope="col">
              {name}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {years.map((year) => (
          <tr key={year}>
            <th scope="row">{year}</th>
            {MONTHS.map((month) => (
              <Month
                key={month}
                name={`${names[month - 1]} ${year}`}
                cell={months.find((cell) => cell.year === year && cell.month === month)}
                most={most}
              />
            ))}
          </tr>
        ))}
      </tbody>
    </Calendar>
  );
}

interface MonthProps {
  name: string;
  /** Undefined when nothing was played. */
  cell: MonthlyHeatmapCell | undefined;
  most: number;
}

function Month({ name, cell, most }: MonthProps) {
  const text = useText();
  // Without an entry the cell keeps the plain background of the table, and its title still tells
  // of 0 sets.
  if (!cell) return <td title={text('heatmap.month', { name, sets: 0 })} />;
  const { sets, hours } = cell;
  // Lies between 0.2 and 1 and serves as the opacity of the colour. 18 sets of 20 give 0.9, which
  // switches the text to the contrast colour; 17 give 0.85 and do not. The attribute below is
  // undefined rather than false, because React would write out "false" and the style matches any
  // value.
  const strength = Math.max(WEAKEST, sets / most);
  return (
    <td
      title={text('heatmap.played-month', { name, sets, hours })}
      data-strong={strength > LIGHT_ENOUGH || undefined}
      style={{ backgroundColor: `rgb(from var(--mui-palette-primary-main) r g b / ${strength})` }}
    >
      <strong>{sets}</strong>
      <small>{text(hours >= 10 ? 'headline.whole-hours' : 'headline.hours', { hours })}</small>
    </td>
  );
}

/**
 * The background set here shows in months without sets; in the others the inline colour wins over
 * it.
 */
const Calendar = styled('table')(({ theme: { palette } }) => ({
  tableLayout: 'fixed',
  width: '100%',
  borderSpacing: 4,
  textAlign: 'center',
  fontSize: '0.75rem',
  '& th': { fontWeight: 400, color: palette.text.secondary },
  '& tbody td': { height: 40, borderRadius: 4, backgroundColor: palette.action.hover },
  '& td[data-strong]': { color: palette.primary.contrastText },
  '& strong, & small': { display: 'block', fontSize: '0.75rem', lineHeight: 1.3 },
}));
