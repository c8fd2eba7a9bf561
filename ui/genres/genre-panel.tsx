import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { type ReactNode, useRef, useState } from 'react';
import { MainCard } from '../kit/cards/main-card';
import { ExpandIcon } from '../kit/icons/expand-icon';
import { useText } from '../locales/use-text';
import { useGenreStore } from './genre-store';

interface GenrePanelProps {
  title: string;
  summary: string;
  /** Stands before the button that opens the panel. */
  action?: ReactNode;
  children: ReactNode;
}

/**
 * One kind of trouble with genres. It opens to show each case. While the library is analysed anew the cases go, but keep
 * their room: who mends one after the other finds the next where it was.
 */
export function GenrePanel({ title, summary, action, children }: GenrePanelProps) {
  const text = useText();
  const [isOpen, setOpen] = useState(false);
  const isAnalyzing = useGenreStore((state) => state.isAnalyzing);
  const cases = useRef<HTMLDivElement>(null);
  return (
    <MainCard content={false} sx={{ padding: 2.5 }}>
      <Stack direction="row" inert={isAnalyzing} sx={{ alignItems: 'center', gap: 1 }}>
        <div style={{ flexGrow: 1 }}>
          <Typography variant="h5" component="h2">
            {title}
          </Typography>
          <Typography sx={{ color: 'text.secondary' }}>{summary}</Typography>
        </div>
        {action}
        <Button aria-expanded={isOpen} endIcon={<ExpandIcon isOpen={isOpen} />} onClick={() => setOpen(!isOpen)}>
          {text(isOpen ? 'genres.collapse' : 'genres.expand')}
        </Button>
      </Stack>
      {isOpen && (
        <div ref={cases} style={{ marginTop: 16, minHeight: isAnalyzing ? cases.current?.offsetHeight : undefined }}>
          {!isAnalyzing && children}
        </div>
      )}
    </MainCard>
  );
}
