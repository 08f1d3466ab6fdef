// Ledgers that are derived from the journal of an accounting program.
import { and, asc, count, eq, gt, isNull, max, min } from 'drizzle-orm';
import { ruleOf } from '#shared/belge/yevmiye/import-rule.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import {
  journalImports,
  journalLines,
  ledgerBatches,
  ledgerEntries,
  trialBalanceLines,
} from '../../schema/index.ts';
import { sameOrEmpty } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';
import type { JournalImportRow } from './journal-imports.ts';
import { journalLinePages, type NewJournalLine } from './journal-lines.ts';
import { linesInMizan } from './journal-totals.ts';
import { type LedgerBatchRow, listYevmiyeMuavinPartileri } from './ledger-batches.ts';
import { ledgerEntryWriter } from './ledger-entries.ts';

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

/** A ledger whose entries stand already. */
export interface LedgerAhead {
  batchId: string;
  toplam: ReturnType<typeof yevmiyeSatirToplami>;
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
  ahead?: LedgerAhead,
): DerivedLedger {
  const [current] = listYevmiyeMuavinPartileri(repo.db, journal.id);
  if (current) return { durum: 'guncel', batch: current, satir: current.rowCount };
  const lines = ahead?.toplam ?? yevmiyeSatirToplami(repo.db, journal.id);
  const { periodStart: opened } = ruleOf(journal);
  const written = saveWithHistory(
    ledgerBatches,
    {
      companyId: journal.companyId,
      periodId: journal.periodId,
      journalImportId: journal.id,
      kind: 'muavin',
      source: 'yevmiye',
      // What is carried into the period may be older.
      periodStart: lines.first && lines.first < opened ? opened : lines.first,
      periodEnd: lines.last,
      rowCount: lines.rows,
      totalDebitMinor: lines.debit,
      totalCreditMinor: lines.credit,
    },
    repo,
    'Muavin yevmiyeden türetildi',
    { createId: ahead?.batchId },
  );
  if (!ahead) copyLines(repo.db, written.id, journal, cariAnaHesaplar);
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

/** Writes the entry of each line that enters the trial balance. `names` are those of the accounts. */
export function derivedEntryWriter(
  db: Db,
  batchId: string,
  names: ReadonlyMap<string, string | null>,
  cariAnaHesaplar: readonly string[],
): (line: NewJournalLine) => void {
  const cari = new Set(cariAnaHesaplar);
  const write = ledgerEntryWriter(db, batchId);
  return (line) => {
    if (!line.inTrialBalance) return;
    const { accountCode } = line;
    const accountName = names.get(accountCode) ?? null;
    const isCari = cari.has(line.mainCode);
    write({
      rowNo: line.rowNo,
      txDate: line.txDate,
      accountCode,
      accountName,
      counterpartyCode: isCari ? accountCode : null,
      counterpartyName: isCari ? accountName : null,
      description: line.description,
      documentNo: line.documentNo,
      debitMinor: line.debitMinor,
      creditMinor: line.creditMinor,
    });
  };
}

function copyLines(
  db: Db,
  batchId: string,
  journal: JournalImportRow,
  cariAnaHesaplar: readonly string[],
): void {
  const accounts = db
    .select({ code: trialBalanceLines.accountCode, name: max(trialBalanceLines.accountName) })
    .from(trialBalanceLines)
    .where(sameOrEmpty(trialBalanceLines.trialBalanceId, journal.trialBalanceId))
    .groupBy(trialBalanceLines.accountCode)
    .all();
  const names = new Map(accounts.map(({ code, name }) => [code, name]));
  const write = derivedEntryWriter(db, batchId, names, cariAnaHesaplar);
  for (const lines of journalLinePages(db, journal.id)) lines.forEach(write);
}
