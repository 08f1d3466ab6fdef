/*
 * Reads promissory notes by optional filters, earliest due date first, and marks rows that may be
 * the same paper entered a second time. The search for an active duplicate of a candidate runs
 * through that same list: the query narrows by company and direction, then number and counterparty
 * are compared in memory in folded form.
 */
import { and, asc } from 'drizzle-orm';
import type { Doubted } from '#shared/data/repeated.ts';
import { noteAsCheque } from '#shared/nakit/records/engine-records.ts';
import { paperDoubt, papersEnteredTwice } from '#shared/nakit/records/same-paper.ts';
import { foldText, serialKey } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { promissoryNotes } from '../../schema/index.ts';
import { ofCompanies, ofKinds, same } from '../conditions.ts';

/** Of a list: with a doubt on what may be another of its rows once more. */
export type PromissoryNoteRow = typeof promissoryNotes.$inferSelect & Doubted;

interface NoteFilter {
  companyIds?: readonly string[];
  currency?: string;
  statuses?: readonly PromissoryNoteRow['status'][];
  direction?: PromissoryNoteRow['direction'];
}

export function listPromissoryNotes(
  db: Db,
  { companyIds, currency, statuses, direction }: NoteFilter,
): PromissoryNoteRow[] {
  const rows = db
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
  // Only rows that passed the filter are compared with each other, so a twin that the filter
  // leaves out raises no doubt.
  const doubts = new Map(
    papersEnteredTwice(rows.map(noteAsCheque)).map((pair) => [pair.row.id, paperDoubt(pair)]),
  );
  // A row without a pair gets an undefined doubt.
  return rows.map((row) => ({ ...row, doubt: doubts.get(row.id) }));
}

type NoteIdentity = Pick<PromissoryNoteRow, 'companyId' | 'direction' | 'noteNo' | 'counterparty'>;

/**
 * Holds neither company nor direction, since the query has matched both before two keys are
 * compared.
 */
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
