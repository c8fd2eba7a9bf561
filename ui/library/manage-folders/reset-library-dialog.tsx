/*
 * Asks for confirmation before the library is reset and lists what goes and what stays. The two
 * lists hold message keys, which become text during rendering in the current language. Nothing is
 * reset here: opening, closing and confirming are left to the caller through the props.
 */
import Typography from '@mui/material/Typography';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';

const REMOVED: MessageKey[] = [
  'reset.tracks',
  'reset.folders',
  'reset.edits',
  'reset.deleted',
  'reset.duplicates',
  'reset.hidden-duplicates',
];
const KEPT: MessageKey[] = ['reset.keeps-files', 'reset.keeps-dj-library', 'reset.keeps-account'];

interface ResetLibraryDialogProps {
  open: boolean;
  onClose: () => void;
  onConfirm: () => void;
}

/**
 * The props are spread first, so the title, label and content set below them win over anything of
 * the same name.
 */
export function ResetLibraryDialog(props: ResetLibraryDialogProps) {
  const text = useText();
  return (
    <ConfirmDialog
      {...props}
      title={text('reset-library')}
      confirmLabel={text('reset-library')}
      content={
        <>
          <Typography>{text('reset.explanation')}</Typography>
          <Consequences title="reset.removed" items={REMOVED} />
          <Consequences title="reset.kept" items={KEPT} />
        </>
      }
    />
  );
}

/**
 * The message key serves as the React key too, so a list must not name the same message twice.
 */
function Consequences({ title, items }: { title: MessageKey; items: MessageKey[] }) {
  const text = useText();
  return (
    <>
      <Typography variant="h5" component="h3" sx={{ marginTop: 2 }}>
        {text(title)}
      </Typography>
      <ul style={{ marginBlock: 4, paddingInlineStart: 20 }}>
        {items.map((item) => (
          <li key={item}>{text(item)}</li>
        ))}
      </ul>
    </>
  );
}
