import { and, asc } from 'drizzle-orm';
import { foldText, serialKey } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { promissoryNotes } from '../../schema/index.ts';
import { ofCompanies, ofKinds, same } from '../conditions.ts';

export type PromissoryNoteRow = typeof promissoryNotes.$inferSelect;

interface NoteFilter {
  companyIds?: readonly string[];
  currency?: string;
  statuses?: readonly PromissoryNoteRow['status'][];
  direction?: PromissoryNoteRow['direction'];
}

export const listPromissoryNotes = (
  db: Db,
  { companyIds, currency, statuses, direction }: NoteFilter,
): PromissoryNoteRow[] =>
  db
    .select()
    .from(promissoryNotes)
    .where(
      and(
        ofCompanies(promissoryNotes.companyId, companyIds),
        same(promissoryNotes.currency, currency),
        ofKinds(promissoryNotes.status, statuses),
        same(promissoryNotes.direction, direction),
      ),
    )
    .orderBy(asc(promissoryNotes.dueDate), asc(promissoryNotes.id))
    .all();

type NoteIdentity = Pick<PromissoryNoteRow, 'companyId' | 'direction' | 'noteNo' | 'counterparty'>;

const folded = ({ noteNo, counterparty }: NoteIdentity) => `${serialKey(noteNo)} ${foldText(counterparty)}`;

/** Another note that is the same one, however it is spelt. */
export const findActivePromissoryNote = (
  db: Db,
  candidate: NoteIdentity,
  skippedId?: string,
): PromissoryNoteRow | undefined =>
  listPromissoryNotes(db, { companyIds: [candidate.companyId], direction: candidate.direction }).find(
    (note) => note.status !== 'arsiv' && note.id !== skippedId && folded(note) === folded(candidate),
  );
