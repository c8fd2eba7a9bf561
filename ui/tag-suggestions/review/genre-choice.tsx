/*
 * Shows genres as chips that can be switched on and off, and hands over the complete chosen list
 * when the user is done. The chips are the track's own genres followed by those collected from the
 * search. Toggling changes local state alone; nothing leaves the component until accept or reject
 * is pressed.
 */
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { ChoiceChip } from '../../kit/fields/choice-chip';
import { useText } from '../../locales/use-text';
import { BEST_MATCH, collectGenreCandidates } from './alternatives';
import { ChoiceFrame, type ChoiceProps } from './choice-frame';

/** Any number of genres, out of those that the track has and those that the services name. */
export function GenreChoice({ track, suggestion, onAccept, onReject, onClose }: ChoiceProps) {
  const text = useText();
  // The set drops duplicates, since the genre serves as React key below. A track without tags
  // gives an empty list.
  const current = [...new Set(track.tags?.genre)];
  // Read at mount only: the popover sets the track's id as key, so that another track starts with
  // its own genres.
  const [chosen, setChosen] = useState(current);
  // Compared letter for letter, so a genre that the track has under the same spelling gets no
  // second chip.
  const candidates = collectGenreCandidates(suggestion).filter(({ genre }) => !current.includes(genre));
  // A genre switched off and on again moves to the end: Rock, Pop becomes Pop, then Pop, Rock.
  const toggle = (genre: string) =>
    setChosen((genres) => (genres.includes(genre) ? genres.filter((other) => other !== genre) : [...genres, genre]));
  const sourcesOf = (sources: string[]) =>
    sources.map((source) => (source === BEST_MATCH ? text('suggestion.genres.best') : source)).join(', ');
  // Built from `current`, not from `chosen`, so chips keep their places and a removed genre can be
  // picked again.
  const genres = [
    ...current.map((genre) => ({ genre, hint: text('suggestion.genres.current') })),
    ...candidates.map(({ genre, sources }) => ({
      genre,
      hint: text('suggestion.genres.source', { sources: sourcesOf(sources) }),
    })),
  ];

  return (
    <ChoiceFrame
      title={<b>{text('suggestion.genres')}</b>}
      onClose={onClose}
      actions={
        <>
          <Button size="small" color="secondary" onClick={onReject} sx={{ textTransform: 'none' }}>
            {text('suggestion.genres.reject')}
          </Button>
          <Button size="small" variant="contained" onClick={() => onAccept(chosen)}>
            {text('done')}
          </Button>
        </>
      }
    >
      <Box sx={{ overflow: 'auto', padding: '0 16px 16px' }}>
        <Typography variant="caption" component="p" sx={{ marginBottom: 1, color: 'text.secondary' }}>
          {text(genres.length > 0 ? 'suggestion.genres.explanation' : 'suggestion.genres.none')}
        </Typography>
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75 }}>
          {genres.map(({ genre, hint }) => {
            const isChosen = chosen.includes(genre);
            return <ChoiceChip key={genre} label={genre} title={hint} isOn={isChosen} onClick={() => toggle(genre)} />;
          })}
        </Box>
      </Box>
    </ChoiceFrame>
  );
}
