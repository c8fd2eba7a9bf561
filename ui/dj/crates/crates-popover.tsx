/*
 * Shows the crates of a track in a popover beside its badge while the pointer is on either of
 * them. The hook holds which track is shown and a single timer; its state is passed whole to the
 * popover, which keeps itself open or closes through the same actions. Leaving a badge is meant to
 * call `closeSoon`, and reaching the popover within the delay cancels that. The crates are asked
 * for only once a popover is shown.
 */
import Paper from '@mui/material/Paper';
import Popper from '@mui/material/Popper';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useMemo, useRef, useState } from 'react';
import { Waiting } from '../../kit/answers/waiting';
import { askMain } from '../../kit/ask-main';
import { DjAppName } from '../../kit/values/dj-app-name';
import { useText } from '../../locales/use-text';
import { CrateLine } from './crate-line';
import { buildCrateTree, volumeLabel } from './crate-tree';

/** The pointer needs this long from the badge to the crates. */
const CLOSE_DELAY_MS = 100;

interface CratedTrack {
  id: number;
  crateCount: number;
}

interface CratesPopoverState {
  /**
   * Undefined means closed. The badge is kept with the track because the popover is placed by it.
   */
  shown: (CratedTrack & { anchorEl: HTMLElement }) | undefined;
  /** The pointer has come onto the badge of a track. */
  open: (track: CratedTrack, badge: HTMLElement) => void;
  closeSoon: () => void;
  /** The pointer has reached the crates in time. */
  keepOpen: () => void;
  close: () => void;
}

/** One popover for all badges of a table. */
export function useCratesPopover(): CratesPopoverState {
  const [shown, setShown] = useState<CratesPopoverState['shown']>();
  // A ref, since setting or clearing the timer must not render anything.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Made once, so that `close` stays the same function and the scroll listener below is not
  // replaced at every render.
  const actions = useMemo(() => {
    const keepOpen = () => clearTimeout(timer.current);
    const close = () => {
      // Drops a pending close as well, which could otherwise hit a popover opened shortly after.
      keepOpen();
      setShown(undefined);
    };
    const closeSoon = () => {
      keepOpen();
      timer.current = setTimeout(close, CLOSE_DELAY_MS);
    };
    const open: CratesPopoverState['open'] = ({ id, crateCount }, anchorEl) => {
      // Going from one badge straight to the next starts the first one's timer; left running, it
      // would close the second one's popover within 100 ms.
      keepOpen();
      setShown({ id, crateCount, anchorEl });
    };
    return { open, closeSoon, keepOpen, close };
  }, []);
  return { shown, ...actions };
}

/** Shows in which crates of which DJ program a track stands. */
export function CratesPopover({ shown, keepOpen, close }: CratesPopoverState) {
  const content = useRef<HTMLDivElement>(null);
  const isOpen = shown !== undefined;
  // A row that is scrolled away takes its badge along, and the pointer never leaves that.
  useEffect(() => {
    if (!isOpen) return;
    // The list of crates can scroll too, and its own scrolling must not close it.
    const closeBeside = ({ target }: Event) => target !== content.current && close();
    // Scroll events of elements do not bubble, so only the capture phase brings those of a
    // scrolling container to the document. Removal must name the same phase, or the listener would
    // stay.
    document.addEventListener('scroll', closeBeside, { capture: true });
    return () => document.removeEventListener('scroll', closeBeside, { capture: true });
  }, [isOpen, close]);

  return (
    <Popper
      open={isOpen}
      anchorEl={shown?.anchorEl}
      placement="bottom-start"
      onMouseEnter={keepOpen}
      onMouseLeave={close}
      sx={{ zIndex: 'tooltip' }}
    >
      <Paper ref={content} elevation={8} sx={{ maxWidth: 350, maxHeight: 400, overflow: 'auto', padding: 1.5 }}>
        {shown && <Crates trackId={shown.id} count={shown.crateCount} />}
      </Paper>
    </Popper>
  );
}

function Crates({ trackId, count }: { trackId: number; count: number }) {
  const text = useText();
  const { data, isPending, error } = useQuery({
    queryKey: ['crates', 'of-track', trackId],
    queryFn: () => askMain('dj:crates:get-for-track', trackId),
  });
  // While loading and after a failure without data this is empty; the texts below tell the cases
  // apart.
  const programs = useMemo(() => buildCrateTree(data ?? []), [data]);
  return (
    <Stack spacing={1}>
      <Typography variant="subtitle2">{text('crates.in', { count })}</Typography>
      {isPending && <Waiting>{text('crates.loading')}</Waiting>}
      {!isPending && programs.length === 0 && (
        <Typography variant="body2" color="textSecondary">
          {text(error ? 'crates.failed' : 'crates.no-details')}
        </Typography>
      )}
      {programs.map(({ djAppSlug, djAppName, volumes }) => (
        <div key={djAppSlug}>
          <DjAppName slug={djAppSlug} name={djAppName} />
          {Array.from(volumes, ([volumePath, crates]) => (
            <div key={volumePath}>
              {volumes.size > 1 && (
                <Typography variant="caption" color="textSecondary" sx={{ paddingInlineStart: 3 }}>
                  {volumeLabel(volumePath)}
                </Typography>
              )}
              {crates.map((crate) => (
                <CrateLine key={crate.path} crate={crate} indent={volumes.size > 1 ? 4 : 3} />
              ))}
            </div>
          ))}
        </div>
      ))}
    </Stack>
  );
}
