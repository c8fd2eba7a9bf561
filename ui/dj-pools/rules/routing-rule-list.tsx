/*
 * Draws the draft rules as a sortable list and turns each drag, edit or deletion into a new list
 * for onChange. It keeps no copy of the rules, so what is on screen follows the parent's state.
 * Rows are known to the drag library by their key, and the same keys lead back to positions when a
 * drag ends.
 */
import {
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { restrictToParentElement, restrictToVerticalAxis } from '@dnd-kit/modifiers';
import {
  arrayMove,
  SortableContext,
  sortableKeyboardCoordinates,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import Box from '@mui/material/Box';
import Stack from '@mui/material/Stack';
import { useText } from '../../locales/use-text';
import type { DraftRule } from './routing-draft';
import { RoutingRuleRow } from './routing-rule-row';

interface RoutingRuleListProps {
  rules: DraftRule[];
  /**
   * Gets the whole new list, in its new order, not just the rule that changed.
   */
  onChange: (rules: DraftRule[]) => void;
}

/** The order of the rules matters, so they can be dragged, and moved by the keyboard. */
export function RoutingRuleList({ rules, onChange }: RoutingRuleListProps) {
  const text = useText();
  const sensors = useSensors(
    useSensor(PointerSensor),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  // Must stay below the hooks: they have to run in the same order whether or not there are rules.
  if (rules.length === 0) {
    return (
      <Box sx={{ padding: 3, border: '1px dashed', borderColor: 'divider', borderRadius: 1, color: 'text.secondary' }}>
        {text('rules.none')}
      </Box>
    );
  }

  const placeOf = (key: unknown) => rules.findIndex((rule) => rule.key === key);
  const move = ({ active, over }: DragEndEvent) => {
    // Nothing changes when the row is dropped on no target or on itself. Otherwise it takes the
    // target's place and the others close up: dragging a onto c in a, b, c gives b, c, a.
    if (over && over.id !== active.id) onChange(arrayMove(rules, placeOf(active.id), placeOf(over.id)));
  };
  // The items must be the same keys, in the same order, as the rows below, and each row registers
  // under its key. Edits and deletions find their rule by identity, so the other rules keep their
  // objects.
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      modifiers={[restrictToVerticalAxis, restrictToParentElement]}
      onDragEnd={move}
    >
      <SortableContext items={rules.map(({ key }) => key)} strategy={verticalListSortingStrategy}>
        <Stack component="ol" spacing={1} sx={{ margin: 0, padding: 0, listStyle: 'none' }}>
          {rules.map((rule) => (
            <RoutingRuleRow
              key={rule.key}
              rule={rule}
              onChange={(part) => onChange(rules.map((other) => (other === rule ? { ...rule, ...part } : other)))}
              onDelete={() => onChange(rules.filter((other) => other !== rule))}
            />
          ))}
        </Stack>
      </SortableContext>
    </DndContext>
  );
}
