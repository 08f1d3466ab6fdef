// The lines of a reading and the ledger that follows from them, written before the transaction of their journal.

import { setImmediate } from 'node:timers/promises';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import { finalize } from '#shared/belge/taninma/finalize.ts';
import { parseMizanMatrix } from '#shared/belge/taninma/mizan/parse-matrix.ts';
import type { ParseOutcome } from '#shared/belge/taninma/outcome.ts';
import type { TrialBalanceTotals } from '#shared/belge/yevmiye/trial-balance-totals.ts';
import { withPauses } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type AccountingProgram, KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { leftOutWarning, matrixOf } from '#shared/kaynak/sync/derive.ts';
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
import type { Db } from '../../db/connection.ts';
import type { RowsAhead } from '../../db/rows-ahead.ts';
import { derivedEntryWriter } from '../../db/stores/belge/derived-ledgers.ts';
import { findActiveJournalImportBySha } from '../../db/stores/belge/journal-imports.ts';
import { journalLineWriter, type NewJournalLine } from '../../db/stores/belge/journal-lines.ts';
import type { JournalSums } from '../../db/stores/belge/journal-sums.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { JobHandle } from '../../runtime/threads/job-registry.ts';
import { CUT_READ, type SourceBooks } from './read.ts';

export interface JournalAhead extends JournalSums {
  importId: string;
  /** Those of the trial balance, and their sums. */
  draft: DraftLines;
  mizan: TrialBalanceTotals | null;
}

/** What the transaction only has to write down. */
export interface ReadyBooks extends SourceBooks {
  /** The trial balance after the checks of an uploaded one. */
  outcome: ParseOutcome;
  /** None where the period's journal has these lines already, or there are none. */
  ahead: JournalAhead | null;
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
  const mizan = parseMizanMatrix([sheet], { detectProgram: false });
  const leftOut = mizan.skippedRows.map(({ rowNo }) => sheet.rows[rowNo - 1]?.[0] ?? '');
  if (leftOut.length) books.derived.warnings.push(leftOutWarning(leftOut));
  await setImmediate();
  const outcome = finalize({ ...mizan, kaynakProgram: KAYNAK_PROGRAM_LABELS[place.program] }, 'MIZAN', {
    docNote: null,
    companyNaceCode: place.company?.naceCode ?? null,
    companyType: place.company?.companyType,
    checksumWarnings: books.truncated ? [CUT_READ] : [],
    isFromJournal: true,
  });
  // Nobody is there to answer.
  const [question] = outcome.questions;
  if (question)
    throw new ZvError(
      'DOGRULAMA',
      `Kaynaktan okunan mizan kendi tutarlarıyla doğrulanamadı. ${question.text}`,
    );
  await setImmediate();
  const ahead = needsLines(rows.handle.db, place, books)
    ? await writeAhead(rows, place, books, outcome, job)
    : null;
  // The lines are not needed in memory any more.
  return { ...books, journal: { ...books.journal, packs: [] }, outcome, ahead };
}

async function writeAhead(
  rows: RowsAhead,
  { writer }: BooksPlace,
  books: SourceBooks,
  outcome: ParseOutcome,
  job: Partial<JobHandle>,
): Promise<JournalAhead> {
  const journal = await writeLines(rows, books, job);
  const draft = await writeLinesAhead(rows, writer, '1', { outcome: withLines(outcome) });
  const sums = mizanToplamlariInSteps(rows.handle.db, draft.trialBalanceId);
  return { ...journal, draft, mizan: await withPauses(sums, setImmediate) };
}

function needsLines(db: Db, { sourceId, periodId }: BooksPlace, { derived, journal }: SourceBooks): boolean {
  if (!derived.lines.length) return false;
  return !sourceId || !periodId || !findActiveJournalImportBySha(db, sourceId, periodId, journal.sha256);
}

async function writeLines(
  rows: RowsAhead,
  { journal, derived }: SourceBooks,
  { signal, progress }: Partial<JobHandle>,
): Promise<Omit<JournalAhead, 'draft' | 'mizan'>> {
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
