// What a user couldn't change by hand, because its month or its company is closed here, no import changes either.
import { findById, type RepoContext } from '../../db/history/save.ts';
import type { Fields } from '../../db/record-table.ts';
import { products } from '../../db/schema/index.ts';
import type { TableName } from '../../db/schema/table-name.ts';
import { isMonthClosed } from '../../db/stores/sirket/periods.ts';
import { assertMonthOpen } from '../../router/month-check.ts';
import { assertCompanyNotClosed } from '../../sirket/companies/closed-company.ts';

interface MonthRule {
  /** The field whose month must be open. */
  date: string;
  /** Fields that follow other records, which have months of their own. */
  follows?: readonly string[];
}

const MONTH_RULES: Partial<Record<TableName, MonthRule>> = {
  account_balances: { date: 'balanceDate' },
  bank_costs: { date: 'costDate' },
  installments: { date: 'dueDate', follows: ['paidMinor', 'status'] },
  payment_approvals: { date: 'plannedDate', follows: ['sourceVersion'] },
  payments: { date: 'paidDate' },
};

const COMPANY_FIELDS = ['companyId', 'creditorCompanyId', 'debtorCompanyId'];

/** An instalment's company is that of its product. */
const companyOf = (repo: RepoContext, { companyId, productId }: Fields): string =>
  typeof companyId === 'string' ? companyId : (findById(repo, products, String(productId))?.companyId ?? '');

/**
 * Refuses what would change a closed company or a closed month. Gives false for a record that is protected
 * and would stay as it is, so that there is nothing to write.
 */
export function mayWrite(
  repo: RepoContext,
  table: TableName,
  known: Fields | undefined,
  values: Fields,
): boolean {
  const changed = Object.keys(values).filter(
    (name) => values[name] !== undefined && (values[name] ?? null) !== (known?.[name] ?? null),
  );
  for (const name of COMPANY_FIELDS)
    if (changed.length && typeof known?.[name] === 'string') assertCompanyNotClosed(repo.db, known[name]);
  const rule = MONTH_RULES[table];
  if (!rule) return true;
  const months = [known, values].flatMap((record) =>
    record ? [{ companyId: companyOf(repo, record), date: String(record[rule.date]) }] : [],
  );
  if (changed.some((name) => !rule.follows?.includes(name)))
    for (const { companyId, date } of months) assertMonthOpen(repo.db, companyId, date);
  return changed.length > 0 || !months.some(({ companyId, date }) => isMonthClosed(repo.db, companyId, date));
}
