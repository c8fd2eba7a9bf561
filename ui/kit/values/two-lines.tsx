import { styled } from '@mui/material/styles';

/** What a row is about, with what is said of it below. */
export function TwoLines({ first, second }: { first: string; second?: string | null }) {
  return (
    <Lines>
      {first && <div>{first}</div>}
      {second && <div className="second">{second}</div>}
    </Lines>
  );
}

const Lines = styled('div')(({ theme }) => ({
  paddingBlock: 4,
  lineHeight: 1.4,
  '& > *': { overflow: 'hidden', textOverflow: 'ellipsis' },
  '& > .second': { color: theme.palette.text.secondary },
}));
