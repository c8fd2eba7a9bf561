import { djAnswers } from './dj/stale-answers';
import { djPoolAnswers } from './dj-pools/stale-answers';
import { duplicateAnswers } from './duplicates/stale-answers';
import { homeAnswers } from './home/stale-answers';
import { libraryAnswers } from './library/stale-answers';
import { playerAnswers } from './player/stale-answers';
import { setHistoryAnswers } from './set-history/stale-answers';

/** What makes the answers of each feature go out of date. */
export const staleAnswers = [
  libraryAnswers,
  djAnswers,
  djPoolAnswers,
  playerAnswers,
  duplicateAnswers,
  setHistoryAnswers,
  homeAnswers,
];
