import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { ChoiceChip } from '../../kit/fields/choice-chip';
import { useText } from '../../locales/use-text';
import type { BrivoraTimelineItem } from '../brivora-records';
import { eventDisplayName, formatEventTimeRange, joined } from '../event-texts';

/** Stands for the id of a part when none is chosen. */
export const ALL_MUSIC = 'all';

interface TimelineFilterChipsProps {
  /** In their order. */
  items: readonly BrivoraTimelineItem[];
  timelineTrackIds: ReadonlyMap<string, string[]>;
  /** How many songs the event has. */
  total: number;
  value: string;
  onChange: (value: string) => void;
}

/** Chooses a part of the event: one chip for each, or a list where they do not fit into a line. */
export function TimelineFilterChips({ items, timelineTrackIds, total, value, onChange }: TimelineFilterChipsProps) {
  const text = useText();
  const line = useRef<HTMLDivElement>(null);
  const entries = [
    { id: ALL_MUSIC, label: `${text('event.all-music')} · ${total}` },
    ...items.map((item) => {
      const times = formatEventTimeRange(item.startTime, item.endTime);
      const count = timelineTrackIds.get(item.id)?.length ?? 0;
      return { id: item.id, label: joined(' · ', eventDisplayName(item, text), times, String(count)) };
    }),
  ];
  const labels = entries.map(({ label }) => label).join();
  const doFit = useFitsInLine(line, labels);

  return (
    <Box sx={{ position: 'relative', flexShrink: 0, marginBottom: 1.5 }}>
      <Box
        ref={line}
        aria-hidden
        sx={{ ...LINE, position: 'absolute', insetInline: 0, visibility: 'hidden', overflow: 'hidden' }}
      >
        {entries.map(({ id, label }) => (
          <Chip key={id} label={label} />
        ))}
      </Box>
      {doFit ? (
        <Box role="group" aria-label={text('event.sections')} sx={LINE}>
          {entries.map(({ id, label }) => (
            <ChoiceChip key={id} size="medium" label={label} isOn={id === value} onClick={() => onChange(id)} />
          ))}
        </Box>
      ) : (
        <TextField
          select
          fullWidth
          size="small"
          label={text('event.sections')}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        >
          {entries.map(({ id, label }) => (
            <MenuItem key={id} value={id}>
              {label}
            </MenuItem>
          ))}
        </TextField>
      )}
    </Box>
  );
}

const LINE = { display: 'flex', gap: 1, '& > *': { flexShrink: 0 } } as const;

/** Whether all that the line holds can be seen. Measured anew with each width, and when it holds something else. */
function useFitsInLine(line: RefObject<HTMLElement | null>, content: string): boolean {
  const [doesFit, setFits] = useState(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other content has another width.
  useLayoutEffect(() => {
    const element = line.current;
    if (!element) return;
    const measure = () => setFits(element.scrollWidth <= element.clientWidth + 1);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [line, content]);
  return doesFit;
}
