/*
 * Describes the columns of the wishlist table: how cells are drawn and, where a column has one,
 * which value stands behind them. The cells keep no state of their own: they call back through
 * onRemove and onOpenSource, and the expand button and the status chip both use the row's
 * toggleExpanded. Value and cell can differ, as in the added column, which holds the createdAt
 * text and shows an age. The last column joins artist, title, label, genres and source playlist
 * into one search text, with empty parts dropped first so that they leave no stray spaces.
 */
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import Chip from '@mui/material/Chip';
import { toCamelotKey } from '../../common/camelot';
import { CellButton } from '../kit/table/cell-button';
import { CONTROL_COLUMN, createSearchHelperColumn, type TableColumn } from '../kit/table/columns';
import { createSelectionColumn } from '../kit/table/selection-column';
import { compareCamelotKeys, compareNumeric } from '../kit/table/sorting';
import { CamelotKeyBadge } from '../kit/values/camelot-key-badge';
import type { Text } from '../locales/use-text';
import { formatAddedAge } from './ages';
import { KIND_TRAITS } from './availability';
import { KindIcon } from './kind-icon';
import type { Wish } from './use-wishes';

interface WishlistColumns {
  text: Text;
  onRemove: (id: number) => void;
  /**
   * Gets a wish's sourceRoute as it stands, and is called only for a wish that has both a playlist
   * name and a route.
   */
  onOpenSource: (route: string) => void;
}

export function buildWishlistColumns({ text, onRemove, onOpenSource }: WishlistColumns): TableColumn<Wish>[] {
  return [
    {
      ...CONTROL_COLUMN,
      id: 'expansion',
      size: 60,
      pinned: 'left',
      // The bar and the status chip read the same KIND_TRAITS entry, so their colours agree. The
      // table's styles turn data-color into a background.
      cell: ({ availability }, { isExpanded, toggleExpanded }) => (
        <>
          <span className="kind-bar" data-color={KIND_TRAITS[availability.kind].color} />
          <CellButton
            title={text(isExpanded ? 'wishlist.collapse-row' : 'wishlist.expand-row')}
            aria-expanded={isExpanded}
            onClick={toggleExpanded}
          >
            <ChevronRightRounded className="cell-icon" style={{ rotate: isExpanded ? '90deg' : undefined }} />
          </CellButton>
        </>
      ),
    },
    createSelectionColumn(text('wishlist.select')),
    {
      id: 'title',
      header: text('title'),
      size: 240,
      minSize: 120,
      value: ({ title }) => title,
      cell: ({ title }) => <strong>{title}</strong>,
    },
    { id: 'artist', header: text('artist'), size: 200, minSize: 100, value: ({ artist }) => artist },
    // Here it is in sight in every window, and it is what the page is for.
    {
      id: 'availability',
      header: text('wishlist.status'),
      size: 150,
      enableSorting: false,
      // "Sign in" and "Available" ask to be clicked: what can be done stands below the row.
      cell: ({ availability: { kind, label, tip } }, { toggleExpanded }) => (
        <Chip
          tabIndex={-1}
          onClick={toggleExpanded}
          size="small"
          variant="outlined"
          color={KIND_TRAITS[kind].color}
          icon={<KindIcon kind={kind} />}
          label={text(...label)}
          title={text(...tip)}
        />
      ),
    },
    {
      id: 'bpm',
      header: text('bpm'),
      size: 74,
      align: 'end',
      sort: compareNumeric,
      // A missing tempo passes through as it is, instead of being rounded to 0: null stays null,
      // while 127.6 becomes 128.
      value: ({ bpm }) => bpm && Math.round(bpm),
    },
    {
      id: 'key',
      header: text('key'),
      size: 74,
      sort: compareCamelotKeys,
      // A key that toCamelotKey gives nothing for stays in its own spelling, so the row still has
      // a value to sort by.
      value: ({ key }) => key && (toCamelotKey(key) || key),
      cell: ({ key }) => (key ? <CamelotKeyBadge value={key} /> : '-'),
    },
    { id: 'genre', header: text('genre'), size: 110, value: ({ genre }) => genre?.join(', ') },
    {
      id: 'source',
      header: text('wishlist.source'),
      size: 144,
      value: ({ sourcePlaylistName }) => sourcePlaylistName,
      // A name without a route is plain text, since there is nowhere to go; without a name the
      // cell shows a dash, even if there is a route.
      cell: ({ sourcePlaylistName: name, sourceRoute: route }) =>
        name && route ? (
          <button
            type="button"
            className="cell-link"
            tabIndex={-1}
            title={text('wishlist.go-to', { name })}
            onClick={() => onOpenSource(route)}
          >
            {name}
          </button>
        ) : (
          name || '-'
        ),
    },
    {
      id: 'added',
      header: text('wishlist.added'),
      size: 104,
      // Moments written this way stand in the order of their texts.
      value: ({ createdAt }) => createdAt,
      cell: ({ createdAt }) => text(...formatAddedAge(createdAt)),
    },
    {
      ...CONTROL_COLUMN,
      id: 'actions',
      size: 52,
      pinned: 'right',
      cell: ({ id }) => (
        <CellButton title={text('wishlist.remove')} onClick={() => onRemove(id)}>
          <DeleteOutlineRounded className="cell-icon" />
        </CellButton>
      ),
    },
    createSearchHelperColumn(({ artist, title, label, genre, sourcePlaylistName }) =>
      [artist, title, label, genre?.join(' '), sourcePlaylistName].filter(Boolean).join(' '),
    ),
  ];
}
