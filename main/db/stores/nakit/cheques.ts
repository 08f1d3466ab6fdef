import { and, asc, eq } from 'drizzle-orm';
import { type BankFinder, bankFinder, bankKey } from '#shared/banka/liste/bank-names.ts';
import { type Doubted, withDoubts } from '#shared/data/repeated.ts';
import type { ChequeDirection } from '#shared/nakit/records/cheques.ts';
import { paperDoubt, papersEnteredTwice } from '#shared/nakit/records/same-paper.ts';
import { serialKey } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { cheques } from '../../schema/index.ts';
import { listBanks } from '../banka/banks.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { dayOfMoney, same, unlessArchived, within } from '../conditions.ts';

/** Of a list: with a doubt on what may be another of its rows once more. */
export type ChequeRow = typeof cheques.$inferSelect & Doubted;

export interface ChequeFilter extends RecordFilter<ChequeRow['status']> {
  direction?: ChequeDirection;
  /** The first and the last day: of the money, or while it is expected of the due date. */
  from?: string;
  to?: string;
}

export function listCheques(db: Db, { direction, from, to, ...filter }: ChequeFilter = {}): ChequeRow[] {
  const rows = db
    .select()
    .from(cheques)
    .where(
      and(
        matching(cheques, filter),
        same(cheques.direction, direction),
        within(dayOfMoney(cheques), from, to),
      ),
    )
    .orderBy(asc(cheques.dueDate), asc(cheques.id))
    .all();
  return withDoubts(rows, papersEnteredTwice(rows), paperDoubt);
}

type ChequeIdentity = Pick<ChequeRow, 'companyId' | 'direction' | 'bankName' | 'chequeNo'>;

/** A bank is the same under its long and its short name; customers' cheques come from banks that aren't in the list. */
const identityOf = ({ bankName, chequeNo }: ChequeIdentity, findBank: BankFinder) =>
  `${findBank(bankName) ?? bankKey(bankName)} ${serialKey(chequeNo)}`;

/** Another cheque that is the same piece of paper, however its bank and number are spelt. */
export function findActiveCheque(
  db: Db,
  cheque: ChequeIdentity,
  editedId?: string | null,
): ChequeRow | undefined {
  const findBank = bankFinder(listBanks(db, { includeArchived: true }));
  const identity = identityOf(cheque, findBank);
  return db
    .select()
    .from(cheques)
    .where(
      and(
        eq(cheques.companyId, cheque.companyId),
        eq(cheques.direction, cheque.direction),
        unlessArchived(cheques.status),
      ),
    )
    .all()
    .find((other) => other.id !== editedId && identityOf(other, findBank) === identity);
}
