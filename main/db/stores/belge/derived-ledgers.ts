// Ledgers that are derived from the journal of an accounting program.
import { and, asc, count, eq, gt, isNull, max, min, type SQLWrapper, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import {
  journalImports,
  journalLines,
  ledgerBatches,
  ledgerEntries,
  trialBalanceLines,
} from '../../schema/index.ts';
import { inList, sameOrEmpty } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';
import type { JournalImportRow } from './journal-imports.ts';
import { linesInMizan } from './journal-totals.ts';
import { type LedgerBatchRow, listYevmiyeMuavinPartileri } from './ledger-batches.ts';

/** Count, sums and dates of the lines that a derived ledger carries. */
export const yevmiyeSatirToplami = (db: Db, journalImportId: string) =>
  onlyRow(
    db
      .select({
        rows: count(),
        debit: total(journalLines.debitMinor),
        credit: total(journalLines.creditMinor),
        first: min(journalLines.txDate),
        last: max(journalLines.txDate),
      })
      .from(journalLines)
      .where(linesInMizan(journalImportId))
      .get(),
  );

/** What the ledger's entries sum up to for each main account of the journal lines from which they were made. */
export const yevmiyeMuavinAnaToplamlari = (db: Db, batchId: string, journalImportId: string) =>
  db
    .select({
      mainCode: journalLines.mainCode,
      debitMinor: total(ledgerEntries.debitMinor),
      creditMinor: total(ledgerEntries.creditMinor),
    })
    .from(ledgerEntries)
    .innerJoin(
      journalLines,
      and(eq(journalLines.importId, journalImportId), eq(journalLines.rowNo, ledgerEntries.rowNo)),
    )
    .where(eq(ledgerEntries.batchId, batchId))
    .groupBy(journalLines.mainCode)
    .orderBy(asc(journalLines.mainCode))
    .all();

/** Active journals from which a ledger is still to be derived, the oldest first. */
export const muavinsizYevmiyeKayitlari = (db: Db): string[] =>
  db
    .select({ id: journalImports.id })
    .from(journalImports)
    .leftJoin(
      ledgerBatches,
      and(
        eq(ledgerBatches.journalImportId, journalImports.id),
        eq(ledgerBatches.source, 'yevmiye'),
        eq(ledgerBatches.status, 'aktif'),
      ),
    )
    .where(
      and(eq(journalImports.status, 'aktif'), gt(journalImports.mizanLineCount, 0), isNull(ledgerBatches.id)),
    )
    .orderBy(asc(journalImports.importedAt))
    .all()
    .map(({ id }) => id);

export interface DerivedLedger {
  /** "guncel": the journal had its ledger already. */
  durum: 'yazildi' | 'guncel';
  batch: LedgerBatchRow;
  satir: number;
}

/**
 * Writes the ledger of a journal: one entry for each line that enters the trial balance. Entries of customer and
 * supplier accounts carry their account as the counterparty. The warnings are asked for once the entries stand.
 */
export function maddelestirYevmiyeMuavini(
  repo: RepoContext,
  journal: JournalImportRow,
  cariAnaHesaplar: readonly string[],
  warningsOf: (batch: LedgerBatchRow) => string[],
): DerivedLedger {
  const [current] = listYevmiyeMuavinPartileri(repo.db, journal.id);
  if (current) return { durum: 'guncel', batch: current, satir: current.rowCount };
  const lines = yevmiyeSatirToplami(repo.db, journal.id);
  const written = saveWithHistory(
    ledgerBatches,
    {
      companyId: journal.companyId,
      periodId: journal.periodId,
      journalImportId: journal.id,
      kind: 'muavin',
      source: 'yevmiye',
      periodStart: lines.first,
      periodEnd: lines.last,
      rowCount: lines.rows,
      totalDebitMinor: lines.debit,
      totalCreditMinor: lines.credit,
    },
    repo,
    'Muavin yevmiyeden türetildi',
  );
  copyLines(repo.db, written.id, journal, cariAnaHesaplar);
  const warnings = warningsOf(written);
  return {
    durum: 'yazildi',
    batch: warnings.length ? keepWarnings(repo, written, warnings) : written,
    satir: lines.rows,
  };
}

const keepWarnings = (repo: RepoContext, { id, version }: LedgerBatchRow, warnings: readonly string[]) =>
  saveWithHistory(
    ledgerBatches,
    { id, version, warningsJson: JSON.stringify(warnings) },
    repo,
    'Türetilmiş muavinin tutarlılık uyarıları yazıldı',
  );

function copyLines(
  db: Db,
  batchId: string,
  journal: JournalImportRow,
  cariAnaHesaplar: readonly string[],
): void {
  const names = db
    .select({ code: trialBalanceLines.accountCode, name: max(trialBalanceLines.accountName).as('name') })
    .from(trialBalanceLines)
    .where(sameOrEmpty(trialBalanceLines.trialBalanceId, journal.trialBalanceId))
    .groupBy(trialBalanceLines.accountCode)
    .as('names');
  const ofCounterparty = (value: SQLWrapper) =>
    sql`CASE WHEN ${inList(journalLines.mainCode, cariAnaHesaplar)} THEN ${value} END`;
  const entries = db
    .select({
      id: sql`NULL`.as('id'),
      batchId: sql`${batchId}`.as('batch_id'),
      rowNo: journalLines.rowNo,
      txDate: journalLines.txDate,
      accountCode: journalLines.accountCode,
      accountName: names.name,
      counterpartyCode: ofCounterparty(journalLines.accountCode).as('counterparty_code'),
      counterpartyName: ofCounterparty(names.name).as('counterparty_name'),
      description: journalLines.description,
      documentNo: journalLines.documentNo,
      debitMinor: journalLines.debitMinor,
      creditMinor: journalLines.creditMinor,
    })
    .from(journalLines)
    .leftJoin(names, eq(names.code, journalLines.accountCode))
    .where(linesInMizan(journal.id));
  db.insert(ledgerEntries).select(entries).run();
}
