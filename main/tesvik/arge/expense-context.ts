import type { Steps } from '#shared/data/steps.ts';
import type { ExpenseInput, GrantLine } from '#shared/tesvik/arge/base.ts';
import { APPROVED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import type { Db } from '../../db/connection.ts';
import {
  type ArgeExpenseFilter,
  type ArgeExpenseRow,
  listArgeExpenses,
  listGrantLines,
} from '../../db/stores/tesvik/arge/expenses.ts';
import { type ArgeLinkRow, listArgeIndLinks } from '../../db/stores/tesvik/arge/records.ts';
import { entryDays } from '../destek/entry-days.ts';

export interface EffectLine extends GrantLine {
  effectRowId: string | null;
  effectRowVersion: number | null;
}

export interface ArgeExpense extends ExpenseInput {
  projectId: string;
  /** The project runs in an R&D or design centre. */
  ofCenter: boolean;
  isStaff: boolean;
  grants: readonly EffectLine[];
}

type GrantRow = ReturnType<typeof listGrantLines>[number];

const effectLine = ({ expenseId: _, decision, effect, ...line }: GrantRow): EffectLine => ({
  ...line,
  supportState: APPROVED_DECISIONS.includes(decision) ? 'kesin' : 'basvuru',
  effect: effect ?? 'dogrulanmali',
});

export const isOfCenter = ({ beneficiaryPath }: Pick<ArgeLinkRow, 'beneficiaryPath'>): boolean =>
  beneficiaryPath !== 'destekli_proje';

function expenseOf(
  row: ArgeExpenseRow,
  link: ArgeLinkRow | undefined,
  grants: readonly GrantRow[] = [],
): ArgeExpense {
  const { kind, description, documentNo, deductionBasis, grantEligibility, ...fields } = row;
  return {
    ...fields,
    label: documentNo ? `${description} (${documentNo})` : description,
    activityKind: link?.activityKind ?? null,
    ofCenter: link !== undefined && isOfCenter(link),
    isStaff: kind === 'personel',
    accountingKind: kind === 'varlik' ? 'varlik' : 'gider',
    deductionBasis: deductionBasis ?? 'belirsiz',
    grantEligibility: grantEligibility ?? 'belirsiz',
    grants: grants.map(effectLine),
  };
}

function readExpenses(
  db: Db,
  links: ReadonlyMap<string, ArgeLinkRow>,
  filter: ArgeExpenseFilter,
): ArgeExpense[] {
  const rows = listArgeExpenses(db, filter);
  if (!rows.length) return [];
  const ids = rows.map(({ id }) => id);
  const grants = Map.groupBy(listGrantLines(db, filter.companyId, ids), ({ expenseId }) => expenseId);
  return rows.map((row) => expenseOf(row, links.get(row.projectId), grants.get(row.id)));
}

const linksOf = (db: Db, companyId: string) =>
  new Map(
    listArgeIndLinks(db, { companyIds: [companyId], statuses: ['aktif'] }).map((link) => [
      link.projectId,
      link,
    ]),
  );

/** The company's expenses of some days with their classes and grants, the latest first. */
export function* loadExpenseContext(
  db: Db,
  companyId: string,
  range: { from: string; to: string },
): Steps<ArgeExpense[]> {
  const links = linksOf(db, companyId);
  const expenses: ArgeExpense[] = [];
  for (const days of entryDays(db, companyId, range)) {
    expenses.push(...readExpenses(db, links, { companyId, ...days }));
    yield;
  }
  return expenses;
}

/** All expenses of which a grant takes a share, of any year. */
export function loadGrantedExpenses(db: Db, companyId: string, projectId?: string): ArgeExpense[] {
  const ids = [...new Set(listGrantLines(db, companyId).map(({ expenseId }) => expenseId))];
  return ids.length ? readExpenses(db, linksOf(db, companyId), { companyId, projectId, ids }) : [];
}
