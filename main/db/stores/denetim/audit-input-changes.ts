import { and, eq, ne, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../connection.ts';
import {
  auditRiskAnswers,
  bankStatements,
  companyProfile,
  declarations,
  journalImports,
  ledgerBatches,
  sgkEmployees,
  trialBalances,
} from '../../schema/index.ts';
import { inList } from '../conditions.ts';

/** When each source of the audit risk's inputs changed last; archiving is a change too. */
export function girdiDegisimleri(db: Db, companyId: string): { kaynak: string; sonDegisim: string | null }[] {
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
      ),
    ),
    latest('Yevmiye', journalImports),
    latest('Muavin', ledgerBatches),
    latest('Mizan', trialBalances),
    latest('Banka ekstreleri', bankStatements),
    latest('SGK çalışan kayıtları', sgkEmployees),
    latest('Şirket profili', companyProfile),
    latest('Elle girilen denetim riski bilgileri', auditRiskAnswers, ne(auditRiskAnswers.kind, 'yazi')),
  ];
}
