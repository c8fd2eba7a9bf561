/*
 * Lists requirements and ticks those the password meets, testing the patterns anew on each render.
 * It keeps no state, so the parent must pass the current password.
 */
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import Remove from '@mui/icons-material/Remove';
import List from '@mui/material/List';
import ListItem from '@mui/material/ListItem';
import ListItemIcon from '@mui/material/ListItemIcon';
import ListItemText from '@mui/material/ListItemText';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';

/**
 * The label is also the React key, so labels must differ within a list.
 */
export interface Requirement {
  label: MessageKey;
  /**
   * Must not carry the g or y flag, as test() would then remember its position and could answer
   * differently from one render to the next.
   */
  patterns: RegExp[];
}

/** What a new password needs, ticked off while it is typed. */
export function RequirementList({ requirements, password }: { requirements: Requirement[]; password: string }) {
  const text = useText();
  return (
    <List dense disablePadding>
      {requirements.map(({ label, patterns }) => {
        // An empty list of patterns counts as met.
        const isMet = patterns.every((pattern) => pattern.test(password));
        return (
          <ListItem key={label} disableGutters sx={{ color: isMet ? 'success.dark' : 'text.secondary' }}>
            <ListItemIcon sx={{ minWidth: 28, color: 'inherit' }}>
              {isMet ? <CheckCircleOutlined fontSize="small" titleAccess="✓" /> : <Remove fontSize="small" />}
            </ListItemIcon>
            <ListItemText primary={text(label)} />
          </ListItem>
        );
      })}
    </List>
  );
}
