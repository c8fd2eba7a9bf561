import type { BpmCurvePoint } from '../../../common/set-history';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { Bars } from '../../kit/charts/bars';
import { useText } from '../../locales/use-text';

/** The tempo from the first track of the set to the last. */
export function BpmJourneyChart({ curve }: { curve: BpmCurvePoint[] }) {
  const text = useText();
  const tempos = curve.flatMap(({ bpmAtPlay }) => bpmAtPlay ?? []);
  return (
    <TitledCard title={text('set.bpm-journey')}>
      {tempos.length > 0 ? (
        <Bars
          name={text('bpm')}
          height={200}
          bars={tempos.map((bpm, place) => ({ label: place + 1, value: bpm, text: text('count', { count: bpm }) }))}
          scale={tempoScale(tempos)}
        />
      ) : (
        <ListMessage>{text('set.no-bpm')}</ListMessage>
      )}
    </TitledCard>
  );
}

/** Only the part of the scale in which the set moves: from 0 on, all bars would look alike. */
export function tempoScale(tempos: number[]) {
  const low = Math.floor(Math.min(...tempos));
  const high = Math.ceil(Math.max(...tempos));
  const ticks = [0, 1, 2, 3, 4].map((step) => Math.round(low + ((high - low) * step) / 4));
  return { min: low - 4, max: high + 8, ticks: [...new Set(ticks)] };
}
