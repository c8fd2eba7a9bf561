/*
 * Puts a pencil button beside a set and opens a dialog to name it. The button holds only whether
 * the dialog is open; the dialog holds the draft and the mutation. Saving closes it on success,
 * while a failure leaves it open with the draft and the reason.
 */
import EditOutlined from '@mui/icons-material/EditOutlined';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { useState } from 'react';
import { NameDialog } from '../../kit/dialogs/name-dialog';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useSetMetadataMutation } from '../set-history-changes';

interface RenameSetProps {
  setId: string;
  customName: string | null;
  /** What the set is called without a name of its own. */
  dates: string;
}

export function RenameSetButton(props: RenameSetProps) {
  const text = useText();
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Tooltip title={text('set.rename')}>
        <IconButton size="small" aria-label={text('set.rename')} onClick={() => setOpen(true)}>
          <EditOutlined fontSize="inherit" />
        </IconButton>
      </Tooltip>
      {isOpen && <RenameSetDialog {...props} onClose={() => setOpen(false)} />}
    </>
  );
}

function RenameSetDialog({ setId, customName, dates, onClose }: RenameSetProps & { onClose: () => void }) {
  const text = useText();
  // The dialog is mounted anew at each opening, so the draft starts from the stored name and a
  // cancelled one is lost.
  const [name, setName] = useState(customName ?? '');
  const { mutate, isPending, error } = useSetMetadataMutation();
  // The name is trimmed before it is saved, and a blank one is sent as null, which takes the
  // custom name away. The dates are the placeholder, as they name the set then.
  return (
    <NameDialog
      title={text('set.rename.title')}
      label={text('set.name')}
      name={name}
      onNameChange={setName}
      placeholder={dates}
      hint={text('set.rename.hint')}
      failure={error ? text('set.not-changed', { message: explainFailure(error, text) }) : undefined}
      isSaving={isPending}
      onSave={() => mutate({ setId, patch: { customName: name.trim() || null } }, { onSuccess: onClose })}
      onClose={onClose}
    />
  );
}
