import CloseRounded from '@mui/icons-material/CloseRounded';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import { AiSparkleIcon } from '../../kit/icons/ai-sparkle-icon';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';

interface ConversationHeaderProps {
  /** What the music is for. Empty as long as nobody knows. */
  name: string;
  onCancel: () => void;
}

export function ConversationHeader({ name, onCancel }: ConversationHeaderProps) {
  const text = useText();
  return (
    <PageHeader
      breadcrumbs={[
        { titleKey: 'ai-agent', path: '/ai-agents' },
        { titleKey: 'ai.title', path: '/ai-agents/new' },
      ]}
      title={
        name ? (
          <Tooltip title={name}>
            <span>{name}</span>
          </Tooltip>
        ) : (
          <Stack component="span" direction="row" sx={{ alignItems: 'center', gap: 1 }}>
            <AiSparkleIcon sx={{ opacity: 0.5 }} />
            {text('ai.discovering')}
          </Stack>
        )
      }
      // Beside the title, however long that is: what stands at the end of the line goes below a long one.
      titleActions={
        <Tooltip title={text('ai.cancel.hint')}>
          <IconButton aria-label={text('cancel')} onClick={onCancel} sx={{ marginInlineStart: 'auto' }}>
            <CloseRounded />
          </IconButton>
        </Tooltip>
      }
    />
  );
}
