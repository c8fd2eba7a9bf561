import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Tooltip from '@mui/material/Tooltip';

/** A small sign behind a heading that explains it to whoever points at it. */
export function HelpMark({ text }: { text: string }) {
  return (
    <Tooltip title={text} arrow>
      <InfoOutlined
        role="img"
        aria-hidden={false}
        tabIndex={0}
        sx={{ flex: 'none', fontSize: '1rem', color: 'text.secondary', cursor: 'help' }}
      />
    </Tooltip>
  );
}
