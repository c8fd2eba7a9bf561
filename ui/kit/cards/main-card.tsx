import Card, { type CardProps } from '@mui/material/Card';
import CardContent from '@mui/material/CardContent';
import CardHeader from '@mui/material/CardHeader';
import Divider from '@mui/material/Divider';
import type { SxProps, Theme } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

interface MainCardProps extends Omit<CardProps, 'title' | 'content'> {
  title?: ReactNode;
  /** Stands at the right end of the header. */
  secondary?: ReactNode;
  subheader?: ReactNode;
  darkTitle?: boolean;
  showHeader?: boolean;
  divider?: boolean;
  /** False puts the children directly into the card, without padding. */
  content?: boolean;
  contentSX?: SxProps<Theme>;
  border?: boolean;
  backgroundColor?: string;
  codeHighlight?: boolean;
  modal?: boolean;
}

/** A table that fills the card brings its own edges; what stands beside it keeps a margin. */
const AROUND_MAIN_TABLE = {
  '&:has(.main-table)': { padding: 0 },
  '&:has(.main-table) > :not(.ignore-page-padding)': { marginInline: 4 },
  // The first of them: no other stands before it.
  '&:has(.main-table) > :not(.ignore-page-padding):not(:not(.ignore-page-padding) ~ *)': { marginTop: 2 },
};

const CODE = { '& pre': { margin: 0, padding: '12px !important', fontFamily: 'inherit', fontSize: '0.75rem' } };

const MODAL = {
  position: 'absolute',
  top: '50%',
  left: '50%',
  transform: 'translate(-50%, -50%)',
  width: { xs: 'calc(100% - 50px)', sm: 'auto' },
  maxWidth: 768,
  '& > .MuiCardContent-root': { overflowY: 'auto', maxHeight: 'calc(100vh - 200px)' },
};

/** The frame of a screen's content. */
export function MainCard({
  title,
  secondary,
  subheader,
  darkTitle = false,
  showHeader = true,
  divider = true,
  content = true,
  contentSX,
  border = true,
  elevation = 0,
  backgroundColor = 'background.paper',
  codeHighlight = false,
  modal = false,
  sx,
  children,
  ...card
}: MainCardProps) {
  const hasHeader = showHeader && title !== undefined;
  const frame: SxProps<Theme> = (theme) => ({
    position: 'relative',
    border: border ? '1px solid' : 'none',
    borderRadius: 1,
    borderColor:
      backgroundColor === 'transparent'
        ? 'transparent'
        : theme.palette.mode === 'dark'
          ? theme.palette.divider
          : theme.palette.grey.A800,
    backgroundColor,
    // A card cuts off what is drawn around the button that fills it.
    '& > .MuiButtonBase-root:focus-visible': { borderRadius: 'inherit', outlineOffset: -2 },
    ...(modal && MODAL),
    ...(codeHighlight && CODE),
  });

  return (
    <Card {...card} elevation={elevation} sx={[frame, ...(Array.isArray(sx) ? sx : [sx])]}>
      {hasHeader && (
        <CardHeader
          title={darkTitle ? <Typography variant="h4">{title}</Typography> : title}
          subheader={darkTitle ? undefined : subheader}
          action={secondary}
          slotProps={{ title: { variant: 'subtitle1' } }}
          sx={{ padding: 2.5, '& .MuiCardHeader-action': { margin: 0, alignSelf: 'center' } }}
        />
      )}
      {hasHeader && divider && <Divider />}
      {content ? (
        <CardContent sx={[AROUND_MAIN_TABLE, ...(Array.isArray(contentSX) ? contentSX : [contentSX])]}>
          {children}
        </CardContent>
      ) : (
        children
      )}
    </Card>
  );
}
