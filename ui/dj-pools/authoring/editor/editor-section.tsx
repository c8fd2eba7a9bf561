import Button from '@mui/material/Button';
import Collapse from '@mui/material/Collapse';
import { useState } from 'react';
import { ExpandIcon } from '../../../kit/icons/expand-icon';
import { useAuthoringText } from '../texts/use-authoring-text';
import { RecipeEditor } from './recipe-editor';

/** Folded away, since most who look at a site come for something else. */
export default function EditorSection({ slug }: { slug: string }) {
  const words = useAuthoringText();
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div>
      <Button
        size="small"
        aria-expanded={isOpen}
        endIcon={<ExpandIcon isOpen={isOpen} />}
        data-testid="pool-view-chrome-edit-automation"
        onClick={() => setIsOpen(!isOpen)}
      >
        {words('editor.open')}
      </Button>
      {/* The Escape key would close the site, and the panel with what was typed. */}
      <Collapse in={isOpen} unmountOnExit onKeyDown={(event) => event.key === 'Escape' && event.stopPropagation()}>
        <RecipeEditor slug={slug} />
      </Collapse>
    </div>
  );
}
