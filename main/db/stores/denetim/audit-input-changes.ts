import { and, eq, gt, isNull, lt, lte, ne, notExists, or, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../connection.ts';
import {
  accountBalances,
  auditRiskAnswers,
  bankStatements,
  companyProfile,
  declarations,
  fiscalPeriods,
  journalImports,
  ledgerBatches,
  sgkEmployees,
  trialBalances,
} from '../../schema/index.ts';
import { inList } from '../conditions.ts';

/**
 * When each source of the audit risk's inputs changed last; archiving is a change too. Of an audit that looks at a period,
 * what begins after its last day is no input.
 */
export function girdiDegisimleri(
  db: Db,
  companyId: string,
  until?: string,
): { kaynak: string; sonDegisim: string | null }[] {
  const begun = (day: SQLiteColumn) => (until ? or(isNull(day), lte(day, until)) : undefined);
  const ofBegun = (periodId: SQLiteColumn) =>
    until
      ? notExists(
          db
            .select({ id: fiscalPeriods.id })
            .from(fiscalPeriods)
            .where(and(eq(fiscalPeriods.id, periodId), gt(fiscalPeriods.startDate, until))),
        )
      : undefined;
  const yearAfter = until && String(Number(until.slice(0, 4)) + 1);
  const latest = (
    kaynak: string,
    table: SQLiteTable & { companyId: SQLiteColumn; updatedAt: SQLiteColumn },
    only?: SQL,
  ) => ({
    kaynak,
    sonDegisim:
      db
        .select({ at: sql<string | null>`max(${table.updatedAt})` })
        .from(table)
        .where(and(eq(table.companyId, companyId), only))
        .get()?.at ?? null,
  });
  return [
    latest(
      'Beyannameler',
      declarations,
      // The program renews its estimates by itself, and no audit reads them.
      and(
        inList(declarations.kind, ['kdv1', 'kdv2', 'gecici', 'kurumlar', 'ba', 'bs']),
        ne(declarations.source, 'turetilmis'),
        yearAfter ? lt(declarations.periodLabel, yearAfter) : undefined,
      ),
    ),
    latest('Yevmiye', journalImports, ofBegun(journalImports.periodId)),
    latest('Muavin', ledgerBatches, begun(ledgerBatches.periodStart)),
    latest('Mizan', trialBalances, ofBegun(trialBalances.periodId)),
    latest('Banka ekstreleri', bankStatements, begun(bankStatements.periodStart)),
    // Account 102 is held against them on the period's last day; without a period there is no such account.
    ...(until ? [latest('Banka bakiyeleri', accountBalances, lte(accountBalances.balanceDate, until))] : []),
    latest('SGK çalışan kayıtları', sgkEmployees),
    latest('Şirket profili', companyProfile),
    latest('Elle girilen denetim riski bilgileri', auditRiskAnswers, ne(auditRiskAnswers.kind, 'yazi')),
  ];
}
