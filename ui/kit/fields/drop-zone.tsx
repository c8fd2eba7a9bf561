import Box from '@mui/material/Box';
import Fade from '@mui/material/Fade';
import { alpha } from '@mui/material/styles';
import { type DragEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';

/** What a streaming service's link can point to. */
export const RESOURCE_KINDS = ['playlist', 'album', 'artist', 'track'] as const;

interface DropZoneEvents {
  /** Adds each drop to the ones before it, in place of taking the first item of each. */
  allowMulti?: boolean;
  onDragStart?: () => void;
  onDragEnd?: () => void;
  children?: ReactNode;
}

type DropZoneProps = DropZoneEvents &
  ({ format?: 'files'; onDrop?: (items: File[]) => void } | { format: 'url'; onDrop?: (items: string[]) => void });

/** Takes files or links that are dropped on its children. */
export function DropZone({ format = 'files', allowMulti = false, children, ...events }: DropZoneProps) {
  const [isDragging, setIsDragging] = useState(false);
  const accepted = useRef<(File | string)[]>([]);

  const onDragStart = useEffectEvent(() => events.onDragStart?.());
  const onDragEnd = useEffectEvent(() => events.onDragEnd?.());
  useEffect(() => {
    if (isDragging) onDragStart();
    else onDragEnd();
  }, [isDragging]);

  const drop = (event: DragEvent) => {
    event.preventDefault();
    setIsDragging(false);
    const dropped = format === 'url' ? [linkIn(event.dataTransfer)] : [...event.dataTransfer.files];
    const items = acceptDrop(accepted.current, dropped, allowMulti);
    if (!items) return;
    accepted.current = items;
    (events.onDrop as ((items: (File | string)[]) => void) | undefined)?.(items);
  };

  return (
    <Box
      sx={{ display: 'contents' }}
      onDragOver={(event) => {
        event.preventDefault();
        setIsDragging(true);
      }}
      onDragLeave={({ currentTarget, relatedTarget }) =>
        setIsDragging(currentTarget.contains(relatedTarget as Node | null))
      }
      onDrop={drop}
    >
      {children}
      <Fade in={isDragging} timeout={200} unmountOnExit>
        <Box
          sx={(theme) => ({
            position: 'absolute',
            inset: 0,
            zIndex: theme.zIndex.modal,
            borderRadius: 'inherit',
            boxShadow: `inset 0 0 48px ${alpha(theme.palette.primary.main, 0.3)}`,
            // It appears under the pointer, and would take a quick drop away from what is there.
            pointerEvents: 'none',
          })}
        />
      </Fade>
    </Box>
  );
}

/** A link that was selected in a text, such as a chat, comes as nothing but text. */
const linkIn = (data: DataTransfer): string => data.getData('url') || data.getData('text');

/** The items that now count as dropped, or undefined when the drop brought nothing new. */
export function acceptDrop<Item>(before: Item[], dropped: Item[], allowMulti: boolean): Item[] | undefined {
  if (!allowMulti) return dropped[0] === before[0] ? undefined : dropped;
  const all = [...new Set([...before, ...dropped])];
  return all.length === before.length ? undefined : all;
}
