/*
 * Takes the groups of spellings from the store and draws them as a virtual list that scrolls with
 * the page. The list, not the single group, holds what the user chose and which genre is
 * previewed, because a group that scrolls out of sight is unmounted and would lose its own state.
 * A group that nobody has touched falls back to the suggested choice.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { useLayoutEffect, useRef, useState } from 'react';
import type { GenreVariationGroup } from '../../common/tags';
import { useText } from '../locales/use-text';
import { GenrePanel } from './genre-panel';
import { useGenreStore } from './genre-store';
import { GenreTracksDialog } from './genre-tracks-dialog';
import { useGenreCounts } from './use-genre-counts';
import { type CanonicalChoice, suggestedChoice, VariationGroup } from './variation-group';

const ESTIMATED_GROUP_HEIGHT = 200;

/** Spellings of one genre, to be made one. */
export function GenreVariationsPanel() {
  const text = useText();
  const groups = useGenreStore(({ genreVariations }) => genreVariations);
  if (groups.length === 0) return null;
  return (
    <GenrePanel title={text('genres.variations')} summary={text('genres.variations.count', { count: groups.length })}>
      <VariationGroups groups={groups} />
    </GenrePanel>
  );
}

/** Draws only what is in sight: a big library has hundreds of groups. */
function VariationGroups({ groups }: { groups: GenreVariationGroup[] }) {
  // One question covers the spellings of all groups, so scrolling new groups into sight asks
  // nothing more.
  const countOf = useGenreCounts(groups.flatMap(({ variations }) => variations));
  const [previewed, setPreviewed] = useState<string>();
  /** By the place of the group, for those that the user has touched. */
  const [choices, setChoices] = useState<Record<number, CanonicalChoice>>({});
  const list = useRef<HTMLDivElement>(null);
  const [top, setTop] = useState(0);
  // Heights start as a guess and are corrected once measureElement sees the drawn group, which it
  // identifies by data-index.
  const virtualizer = useVirtualizer({
    count: groups.length,
    getScrollElement: () => list.current?.closest('main') ?? null,
    scrollMargin: top,
    estimateSize: () => ESTIMATED_GROUP_HEIGHT,
    gap: 16,
  });
  // The groups scroll with the page, in which other things stand above them.
  useLayoutEffect(() => {
    // Adding scrollTop makes the distance independent of how far the page is scrolled: a list 300
    // px below the page's upper edge after scrolling 50 px gives 350. The virtualizer adds this
    // margin to each start, so it is subtracted again when a group is placed inside the list.
    const page = list.current?.closest('main');
    if (list.current && page)
      setTop(list.current.getBoundingClientRect().top - page.getBoundingClientRect().top + page.scrollTop);
  }, []);

  return (
    <>
      <div ref={list} style={{ position: 'relative', height: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(({ index, start }) => {
          const group = groups[index];
          return (
            group && (
              <div
                key={group.normalized}
                ref={virtualizer.measureElement}
                data-index={index}
                style={{ position: 'absolute', top: start - top, insetInline: 0 }}
              >
                <VariationGroup
                  group={group}
                  choice={choices[index] ?? suggestedChoice(group)}
                  onChoose={(choice) => setChoices({ ...choices, [index]: choice })}
                  countOf={countOf}
                  onPreview={setPreviewed}
                />
              </div>
            )
          );
        })}
      </div>
      {previewed !== undefined && <GenreTracksDialog genre={previewed} onClose={() => setPreviewed(undefined)} />}
    </>
  );
}
