import type { ExecutiveSummary } from './summary.ts';

/** What was found stays; what the program advises is a comment and goes. */
export const applyCommentGate = (summary: ExecutiveSummary, commentsOpen: boolean): ExecutiveSummary =>
  commentsOpen ? summary : { ...summary, yol: [], yorumKapali: true };
