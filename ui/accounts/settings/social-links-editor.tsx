/*
 * Edits a list of links that the parent owns: every action builds a new array and hands it to
 * onLinksChange, and the rows change once the parent passes it back. Links are found by id, which
 * stays the same while the address is typed, so the row and its focus survive. Adding and removing
 * keep displayOrder in step with the position in the list.
 */
import Add from '@mui/icons-material/Add';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import OutlinedInput from '@mui/material/OutlinedInput';
import Stack from '@mui/material/Stack';
import { useText } from '../../locales/use-text';
import type { SocialLink } from './profile-record';
import { OTHER_PLATFORM, platformOf, SOCIAL_PLATFORMS } from './social-platforms';

/**
 * Reaching it disables the add button, but a longer list passed in is still shown whole.
 */
const MAX_LINKS = 10;

interface Props {
  links: SocialLink[];
  onLinksChange: (links: SocialLink[]) => void;
}

export function SocialLinksEditor({ links, onLinksChange }: Props) {
  const text = useText();

  function add() {
    const link = { id: crypto.randomUUID(), url: '', platform: OTHER_PLATFORM.platform, displayOrder: links.length };
    onLinksChange([...links, link]);
  }

  function edit(id: string, url: string) {
    // The platform is worked out again with each keystroke, so the icon follows the address.
    onLinksChange(links.map((link) => (link.id === id ? { ...link, url, platform: platformOf(url) } : link)));
  }

  function remove(id: string) {
    const kept = links.filter((link) => link.id !== id);
    // Closes the gap: removing the first of 0, 1, 2 leaves 0, 1. Without this the two would stay
    // 1, 2 and the next link added would get 2 again.
    onLinksChange(kept.map((link, displayOrder) => ({ ...link, displayOrder })));
  }

  return (
    <Stack spacing={2} sx={{ alignItems: 'flex-start' }}>
      {links.map(({ id, url, platform }) => {
        // A platform that is not in the table gets the icon of OTHER_PLATFORM.
        const { icon: Icon } = SOCIAL_PLATFORMS.find((each) => each.platform === platform) ?? OTHER_PLATFORM;
        return (
          <Stack key={id} direction="row" spacing={1.5} sx={{ width: '100%', alignItems: 'center' }}>
            <Icon titleAccess={platform} color="action" />
            <OutlinedInput
              fullWidth
              type="url"
              value={url}
              placeholder="https://"
              slotProps={{ input: { 'aria-label': text('Address of the link') } }}
              onChange={(event) => edit(id, event.target.value)}
            />
            <IconButton aria-label={text('Delete link')} color="error" onClick={() => remove(id)}>
              <DeleteOutlined fontSize="small" />
            </IconButton>
          </Stack>
        );
      })}
      <Button startIcon={<Add />} onClick={add} disabled={links.length >= MAX_LINKS}>
        {text('Add Social Link')}
      </Button>
    </Stack>
  );
}
