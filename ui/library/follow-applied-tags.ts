import { queryClient } from '../services/query-client';
import { onTagsApplied } from '../tag-suggestions/applied-tags';
import { tracksChanged } from './tracks-changed';

/** Shows tags that suggestions have changed wherever tracks are listed. Returns the way to stop. */
export function followAppliedTags(): () => void {
  return onTagsApplied((applied) => {
    void tracksChanged({ newTags: new Map(applied.map(({ trackId, tags }) => [trackId, tags])) });
    void queryClient.invalidateQueries({ queryKey: ['analytics'] });
    // Suggestions can come by the second, and this is a dozen long questions: they are asked when a screen opens.
    void queryClient.invalidateQueries({ queryKey: ['set-history'], refetchType: 'none' });
  });
}
