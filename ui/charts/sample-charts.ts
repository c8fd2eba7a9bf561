export interface ChartSummary {
  id: number;
  title: string;
  genre: string;
  /** An age in words. */
  lastUpdated: string;
}

const CHARTS: Omit<ChartSummary, 'id'>[] = [
  { title: 'Peak Hour Anthems', genre: 'House', lastUpdated: '2 hours ago' },
  { title: 'Warehouse 100', genre: 'Techno', lastUpdated: '45 minutes ago' },
  { title: 'Rollers of the Week', genre: 'Drum & Bass', lastUpdated: '1 day ago' },
  { title: 'Street Heat', genre: 'Hip-Hop', lastUpdated: '3 hours ago' },
  { title: 'Sing-Along Fifty', genre: 'Pop', lastUpdated: '30 minutes ago' },
  { title: 'Calor Total', genre: 'Latin', lastUpdated: '5 hours ago' },
  { title: 'Slow Jams Now', genre: 'R&B', lastUpdated: '2 days ago' },
  { title: 'Disco Diggers', genre: 'Disco', lastUpdated: '1 week ago' },
];

/** Charts to look at until a service brings real ones. */
class SampleChartService {
  getMockCharts(): ChartSummary[] {
    return CHARTS.map((chart, place) => ({ id: place + 1, ...chart }));
  }
}

export const sampleChartService = new SampleChartService();

/** The search looks through the titles alone. No genre chosen: any will do. */
export function filterCharts(charts: ChartSummary[], search: string, genres: string[]): ChartSummary[] {
  const sought = search.toLowerCase();
  return charts.filter(
    ({ title, genre }) => title.toLowerCase().includes(sought) && (genres.length === 0 || genres.includes(genre)),
  );
}
