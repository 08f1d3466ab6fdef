// The lines of a reading become the period's journal.
import type { ImportRule } from '#shared/belge/yevmiye/import-rule.ts';
import type { JournalOutcome } from '#shared/contracts/kaynak/senkron.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatInteger } from '#shared/text/display.ts';
import { hesaplaHepsi, KASA_MOTOR_SURUMU } from '../../belge/yevmiye/checks.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { journalImports } from '../../db/schema/index.ts';
import { createJournalImport, findActiveJournalImportBySha } from '../../db/stores/belge/journal-imports.ts';
import { hasJournalLines } from '../../db/stores/belge/journal-lines.ts';
import { keepJournalFigures } from '../../db/stores/belge/journal-totals.ts';
import type { ReadyBooks } from './prepare.ts';

interface JournalPlace {
  companyId: string;
  periodId: string;
  dataSourceId: string;
  trialBalanceId: string;
}

/**
 * Either links an unchanged journal to the new trial balance or makes an import record for lines
 * that were stored ahead of this call. The second way writes the record, then its figures, then
 * the results of the checks, all through the given repo.
 */
export function writeJournal(repo: RepoContext, place: JournalPlace, books: ReadyBooks): JournalOutcome {
  const { db } = repo;
  const { journal, fingerprint } = books;
  const { stats, totals } = books.derived;
  // Lines that could be used: 100 read with 3 invalid give 97.
  const satir = stats.readLines - stats.invalidLines;
  // Same means the same source, period and content hash; a match under another period doesn't
  // count.
  const same = findActiveJournalImportBySha(db, place.dataSourceId, place.periodId, journal.sha256);
  if (same) {
    const { id, version } = same;
    // The stored lines and figures stay as they are; only the link to the trial balance moves.
    saveWithHistory(
      journalImports,
      { id, version, trialBalanceId: place.trialBalanceId },
      repo,
      'Yevmiye yeni taslak mizana bağlandı',
    );
    return {
      durum: 'guncel',
      importId: id,
      satir,
      mesaj: `Yevmiye zaten güncel (${formatInteger(satir)} satır).`,
    };
  }
  const { ahead } = books;
  // Tested before the first write of this branch. A record made without its stored lines would
  // show totals with nothing beneath them.
  if (!ahead || !hasJournalLines(db, ahead.importId))
    throw new ZvError('DOGRULAMA', 'Dönemin yevmiyesi okuma sürerken değişti. İşlemi yeniden başlatın.');
  // Keeps how the lines were read along with the source's own count and sums. The opening and
  // closing values are spread into plain arrays because the rule is stored as JSON.
  const rule: ImportRule = {
    ...books.rule,
    openingValues: [...books.rule.openingValues],
    closingValues: [...books.rule.closingValues],
    gecersizSatir: stats.invalidLines,
    kesildi: books.truncated,
    kaynakOzeti: { satir: fingerprint.lineCount, borc: fingerprint.debitSum, alacak: fingerprint.creditSum },
  };
  // Hands over the id under which the lines were stored, so that record and lines belong together.
  const written = createJournalImport(
    repo,
    {
      ...place,
      sourceSha256: journal.sha256,
      lineCount: satir,
      mizanLineCount: stats.countedLines,
      voucherCount: stats.vouchers,
      openingCount: stats.openingLines,
      closingCount: stats.closingLines,
      totalDebitMinor: totals.debitTotal,
      totalCreditMinor: totals.creditTotal,
      firstDate: journal.firstDate,
      lastDate: journal.lastDate,
      ruleJson: JSON.stringify(rule),
      importedAt: repo.now,
    },
    'Yevmiye muhasebe programından aktarıldı',
    ahead.importId,
  );
  const { id, version } = written;
  keepJournalFigures(db, id, ahead.figures);
  // The checks take the written record as input, so their results can't be part of the first save
  // and follow in a second one, with the id and version just given.
  const { tutarlilik, kasa } = hesaplaHepsi(written, ahead.figures, ahead.mizan);
  const kept = {
    checkJson: JSON.stringify(tutarlilik),
    kasaJson: JSON.stringify({ ...kasa, motorSurumu: KASA_MOTOR_SURUMU }),
  };
  saveWithHistory(journalImports, { id, version, ...kept }, repo, 'Yevmiye denetimleri yazıldı');
  return {
    durum: 'yazildi',
    importId: id,
    satir,
    mesaj: `Yevmiye saklandı (${formatInteger(satir)} satır).`,
  };
}
