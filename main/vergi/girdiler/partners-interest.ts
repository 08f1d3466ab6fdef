import type { Steps } from '#shared/data/steps.ts';
import type { Db } from '../../db/connection.ts';
import { provided } from '../../runtime/provided.ts';

/** What the closing checklist knows of the interest on what partners owe, where the books lack it. */
export const partnersInterest = provided<{ untold(db: Db, runId: string): Steps<string | null> }>(
  'ortakların faizi',
);
