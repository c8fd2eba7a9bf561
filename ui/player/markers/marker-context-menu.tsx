/*
 * Shows a menu at a point in the window with what can be done to one cue point or loop. The kind
 * of target decides which entries are built, and each entry closes over its marker and calls the
 * matching callback. Choosing an entry runs its action and then closes the menu. The component
 * keeps no state: it is open for as long as it is rendered.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditRounded from '@mui/icons-material/EditRounded';
import LockRounded from '@mui/icons-material/LockRounded';
import MyLocationRounded from '@mui/icons-material/MyLocationRounded';
import PlayArrowRounded from '@mui/icons-material/PlayArrowRounded';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import ListItemIcon from '@mui/material/ListItemIcon';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import type { SvgIconProps } from '@mui/material/SvgIcon';
import type { ComponentType } from 'react';
import type { CuePointView, LoopView } from '../../../common/dj';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';

/**
 * Checking the type tells TypeScript which marker is there, so a cue point cannot end up in a
 * loop's callback.
 */
export type MarkerTarget = { type: 'cue'; cue: CuePointView } | { type: 'loop'; loop: LoopView };

interface MarkerContextMenuProps {
  target: MarkerTarget;
  anchorPosition: { left: number; top: number };
  onClose: () => void;
  onCueJump: (cue: CuePointView) => void;
  onCueMoveToPlayhead: (cue: CuePointView) => void;
  onCueEdit: (cue: CuePointView) => void;
  onCueDelete: (cue: CuePointView) => void;
  onLoopToggle: (loop: LoopView) => void;
  onLoopEdit: (loop: LoopView) => void;
  onLoopDelete: (loop: LoopView) => void;
}

interface Item {
  /**
   * Serves as the React key too, so no two entries of one menu may share a label.
   */
  label: MessageKey;
  Icon: ComponentType<SvgIconProps>;
  /** Without one, the line only tells something. */
  act?: () => void;
  /**
   * Left out or undefined, it follows from the action: an entry with one can be chosen, an entry
   * without one cannot. A given value wins over that.
   */
  disabled?: boolean;
  isDanger?: boolean;
}

export function MarkerContextMenu(props: MarkerContextMenuProps) {
  const { target, anchorPosition, onClose } = props;
  const text = useText();
  return (
    <Menu open anchorReference="anchorPosition" anchorPosition={anchorPosition} onClose={onClose}>
      {itemsFor(target, props).map(({ label, Icon, act, disabled = !act, isDanger }) => (
        <MenuItem
          key={label}
          dense
          disabled={disabled}
          onClick={() => {
            // The action comes first. One that opens an editor sets state of its own, which
            // closing the menu must leave alone.
            act?.();
            onClose();
          }}
          sx={{ color: isDanger ? 'error.dark' : undefined }}
        >
          <ListItemIcon sx={{ color: 'inherit' }}>
            <Icon fontSize="small" />
          </ListItemIcon>
          {text(label)}
        </MenuItem>
      ))}
    </Menu>
  );
}

/**
 * Returns early for a cue point, so everything after that branch can rely on a loop.
 */
function itemsFor(target: MarkerTarget, actions: MarkerContextMenuProps): Item[] {
  if (target.type === 'cue') {
    const { cue } = target;
    return [
      { label: 'cue.jump', Icon: PlayArrowRounded, act: () => actions.onCueJump(cue) },
      { label: 'cue.move', Icon: MyLocationRounded, act: () => actions.onCueMoveToPlayhead(cue) },
      { label: 'cue.edit', Icon: EditRounded, act: () => actions.onCueEdit(cue) },
      { label: 'delete', Icon: DeleteOutlineRounded, act: () => actions.onCueDelete(cue), isDanger: true },
    ];
  }
  const { loop } = target;
  // A lock disables editing and deleting, but not switching the loop on or off. It also adds a
  // last line that says the loop is locked.
  const disabled = loop.isLocked;
  // Names what the press will do, not the present state: an active loop offers to be deactivated.
  const toggle = loop.isActive ? 'loop.deactivate' : 'loop.activate';
  return [
    { label: toggle, Icon: RepeatRounded, act: () => actions.onLoopToggle(loop) },
    { label: 'loop.edit', Icon: EditRounded, act: () => actions.onLoopEdit(loop), disabled },
    {
      label: 'delete',
      Icon: DeleteOutlineRounded,
      act: () => actions.onLoopDelete(loop),
      disabled,
      isDanger: true,
    },
    ...(loop.isLocked ? [{ label: 'loop.locked', Icon: LockRounded } as const] : []),
  ];
}
