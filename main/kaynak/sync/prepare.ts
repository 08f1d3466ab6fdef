// The lines of a reading and the ledger that follows from them, written before the transaction of their journal.

import { setImmediate } from 'node:timers/promises';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import { finalize } from '#shared/belge/taninma/finalize.ts';
import { parseMizanMatrix } from '#shared/belge/taninma/mizan/parse-matrix.ts';
import type { HeldBooks, ParseOutcome } from '#shared/belge/taninma/outcome.ts';
import type { TrialBalanceTotals } from '#shared/belge/yevmiye/trial-balance-totals.ts';
import { withPauses } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type AccountingProgram, KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { leftOutWarning, matrixOf } from '#shared/kaynak/sync/derive.ts';
import { heldDays } from '#shared/kaynak/sync/held-days.ts';
import { formatInteger } from '#shared/text/display.ts';
import { linesOf as packedLines, type ReadJournal } from '#workers/sql/books.ts';
import {
  type DraftLines,
  lineName,
  type Writer,
  withLines,
  writeLinesAhead,
} from '../../belge/drafts/create.ts';
import { mizanToplamlariInSteps } from '../../belge/yevmiye/checks.ts';
import { sumJournalAside } from '../../db/check/sum-journal.ts';
import type { RowsAhead } from '../../db/rows-ahead.ts';
import { derivedEntryWriter } from '../../db/stores/belge/derived-ledgers.ts';
import { findActiveJournalImportBySha } from '../../db/stores/belge/journal-imports.ts';
import { journalLineWriter, type NewJournalLine } from '../../db/stores/belge/journal-lines.ts';
import type { JournalSums } from '../../db/stores/belge/journal-sums.ts';
import { listYevmiyeMuavinPartileri } from '../../db/stores/belge/ledger-batches.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { JobHandle } from '../../runtime/threads/job-registry.ts';
import { writeLedgerAhead } from './ledger.ts';
import { CUT_READ, type SourceBooks } from './read.ts';

/** Entries that stand already, with what the trial balance beside them sums up to. */
export interface LedgerWithSums extends Pick<JournalSums, 'ledger' | 'ledgerMains'> {
  mizan: TrialBalanceTotals | null;
}

export interface JournalAhead extends JournalSums, LedgerWithSums {
  importId: string;
}

/** What the transaction only has to write down. */
export interface ReadyBooks extends SourceBooks {
  /** The trial balance after the checks of an uploaded one. */
  outcome: ParseOutcome;
  /** The trial balance's lines. */
  draft: DraftLines | null;
  /** None where the period's journal has these lines already, or there are none. */
  ahead: JournalAhead | null;
  /** Of a journal that has these lines already but no ledger. */
  missingLedger: LedgerWithSums | null;
}

/** One pack at a time: all lines as objects would fill the memory. */
function* linesOf({ packs }: ReadJournal): Generator<NewJournalLine> {
  for (const pack of packs) {
    for (const [
      rowNo,
      txDate,
      voucherNo,
      voucherType,
      lineClass,
      accountCode,
      debitMinor,
      creditMinor,
      description,
      documentNo,
      counts,
    ] of packedLines(pack))
      yield {
        rowNo,
        txDate,
        voucherNo,
        voucherType,
        lineClass,
        accountCode,
        mainCode: anaHesapKodu(accountCode),
        debitMinor,
        creditMinor,
        description,
        documentNo,
        inTrialBalance: counts === 'mizan',
      };
  }
}

/** Where the books will stand, as far as that is there yet. */
export interface BooksPlace {
  program: AccountingProgram;
  company: Pick<CompanyRow, 'naceCode' | 'companyType'> | undefined;
  sourceId: string | undefined;
  periodId: string | undefined;
  /** As of when the books were read. */
  readAt: Date;
  /** Whose they are, as far as the source tells; none of a file that has a source for each firm. */
  books: HeldBooks['books'] | null;
  writer: Writer;
}

/** Does all that takes long, so that the transaction is short. */
export async function prepareBooks(
  rows: RowsAhead,
  place: BooksPlace,
  books: SourceBooks,
  job: Partial<JobHandle> = {},
): Promise<ReadyBooks> {
  const sheet = { name: 'Mizan', rows: matrixOf(books.derived) };
  const mizan = parseMizanMatrix([sheet], { detectProgram: false, isFromJournal: true });
  const leftOut = mizan.skippedRows.map(({ rowNo }) => sheet.rows[rowNo - 1]?.[0] ?? '');
  if (leftOut.length) books.derived.warnings.push(leftOutWarning(leftOut));
  await setImmediate();
  const outcome = finalize({ ...mizan, kaynakProgram: KAYNAK_PROGRAM_LABELS[place.program] }, 'MIZAN', {
    docNote: null,
    companyNaceCode: place.company?.naceCode ?? null,
    companyType: place.company?.companyType,
    checksumWarnings: books.truncated ? [CUT_READ] : [],
  });
  // Nobody is there to answer.
  const [question] = outcome.questions;
  if (question)
    throw new ZvError(
      'DOGRULAMA',
      `Kaynaktan okunan mizan kendi tutarlarıyla doğrulanamadı. ${question.text}`,
    );
  await setImmediate();
  const { journalId, ...written } = books.derived.lines.length
    ? await writeAhead(rows, place, books, outcome, job)
    : { journalId: null, draft: null, ahead: null, missingLedger: null };
  const { rule, journal, derived } = books;
  const days = { startDate: rule.periodStart, endDate: rule.periodEnd };
  const readOn = localDateIso(place.readAt);
  const { opening, movedFrom, lacksIncome, months } = derived;
  const held: HeldBooks = {
    readOn,
    readAt: place.readAt.toISOString(),
    ...(place.books && { books: place.books }),
    movedFrom,
    lacksIncome,
    ...heldDays(days, journal.lastDate, readOn),
    opening,
    months,
    journalId,
  };
  // The lines are not needed in memory any more.
  return {
    ...books,
    journal: { ...journal, packs: [] },
    outcome: { ...outcome, sourceInfo: outcome.sourceInfo && { ...outcome.sourceInfo, held } },
    ...written,
  };
}

async function writeAhead(
  rows: RowsAhead,
  { writer, sourceId, periodId }: BooksPlace,
  books: SourceBooks,
  outcome: ParseOutcome,
  job: Partial<JobHandle>,
): Promise<Pick<ReadyBooks, 'draft' | 'ahead' | 'missingLedger'> & Pick<HeldBooks, 'journalId'>> {
  const { db } = rows.handle;
  const stored =
    sourceId && periodId && findActiveJournalImportBySha(db, sourceId, periodId, books.journal.sha256);
  const journal = stored ? null : await writeLines(rows, books, job);
  const draft = await writeLinesAhead(rows, writer, '1', { outcome: withLines(outcome) });
  if (journal) {
    const sums = mizanToplamlariInSteps(db, draft.trialBalanceId);
    const mizan = await withPauses(sums, setImmediate);
    const ahead = { ...journal, mizan };
    return { journalId: journal.importId, draft, ahead, missingLedger: null };
  }
  const lacksLedger = stored && !listYevmiyeMuavinPartileri(db, stored.id).length;
  const missingLedger = lacksLedger
    ? await writeLedgerAhead(rows, { ...stored, trialBalanceId: draft.trialBalanceId }, job.signal)
    : null;
  return { journalId: stored ? stored.id : null, draft, ahead: null, missingLedger };
}

async function writeLines(
  rows: RowsAhead,
  { journal, derived }: SourceBooks,
  { signal, progress }: Partial<JobHandle>,
): Promise<Omit<JournalAhead, 'mizan'>> {
  const { db } = rows.handle;
  const ids = { importId: rows.newId(), batchId: rows.newId() };
  const names = new Map(
    derived.lines.filter(({ isDirect }) => !isDirect).map((line) => [line.accountCode, lineName(line)]),
  );
  const writeLine = journalLineWriter(db, ids.importId);
  const writeEntry = derivedEntryWriter(db, ids.batchId, names, CARI_ANA_HESAPLAR);
  const total = derived.stats.readLines;
  await rows.write(
    linesOf(journal),
    (line) => {
      writeLine(line);
      writeEntry(line);
    },
    {
      signal,
      onWritten: (written) =>
        progress?.(
          `Yevmiye yazılıyor (${formatInteger(written)} / ${formatInteger(total)})`,
          written / total,
        ),
    },
  );
  progress?.('Yevmiye denetleniyor', null);
  return { ...(await sumJournalAside(rows.handle, ids, signal)), importId: ids.importId };
}
