/*
 * Gives the handlers of reconciliation letters their common steps: guards before a change, the
 * write itself, and the shape in which letters and their counts go out. The guards build on each
 * other: an active letter is first a letter the asker may reach, in a writable company whose
 * current month is open. After them `changeLetter` saves, audits and returns the new state.
 * Whether a letter is overdue is worked out from today's date each time and isn't stored.
 */
import type { CariMektup, MektupSayilari } from '#shared/contracts/musteri/cari-mutabakat.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { reconciliationLetters } from '../../db/schema/index.ts';
import { donemOf } from '../../db/stores/belge/current-ledger.ts';
import type { ReconciliationLetterRow } from '../../db/stores/musteri/reconciliation-letters.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { assertWritableCompany, requireRecord } from '../access.ts';

/**
 * Spreads the row first and then adds the contract's own names for its columns, so both sets of
 * names are present. `outdated` is null also when the caller compared nothing with the ledger. A
 * letter is overdue only while it waits for an answer and its reminder day lies before today: a
 * reminder for 2026-01-14 is overdue on 2026-01-15, one for 2026-01-15 isn't yet.
 */
export const mektupDto = (
  row: ReconciliationLetterRow,
  today: string,
  outdated: string | null = null,
): CariMektup => ({
  ...row,
  outdated,
  yon: row.direction,
  hesapOneki: row.accountPrefix,
  anahtar: row.counterpartyKey,
  unvan: row.counterpartyName,
  vergiNo: row.taxNo,
  musteriId: row.customerId,
  tarih: row.asOfDate,
  para: row.currency,
  kaynakBatchId: row.sourceBatchId,
  kaynakEtiket: row.sourceLabel,
  hareketSayisi: row.entryCount,
  borcMinor: row.debitTotalMinor,
  alacakMinor: row.creditTotalMinor,
  bakiyeMinor: row.balanceMinor,
  asama: row.stage,
  gonderimTarihi: row.sentAt,
  kanal: row.sentChannel,
  hatirlatmaTarihi: row.reminderDate,
  yanit: row.replyKind,
  yanitTarihi: row.repliedAt,
  karsiBakiyeMinor: row.replyBalanceMinor,
  farkMinor: row.replyDifferenceMinor,
  aciklama: row.replyExplanation,
  gorevId: row.taskId,
  gecikti: row.stage === 'gonderildi' && row.reminderDate !== null && row.reminderDate < today,
});

/**
 * Counts by stage and by answer overlap on purpose: an answered letter with a difference is in
 * `yanitGelen`, in `farkli` and, if it has no task and the difference still stands, in
 * `gorevsizFarkli`.
 */
export function mektupOzeti(
  letters: readonly CariMektup[],
  /** Whether a newer ledger has closed the difference: nobody needs a task for it. */
  isSettled: (letter: CariMektup) => boolean,
): MektupSayilari {
  // Archived letters are dropped before the counting, so they don't add to the total either.
  const active = letters.filter(({ status }) => status === 'aktif');
  const countOf = (holds: (letter: CariMektup) => boolean) => active.filter(holds).length;
  return {
    toplam: active.length,
    hazirlandi: countOf(({ asama }) => asama === 'hazirlandi'),
    yanitBekleyen: countOf(({ asama }) => asama === 'gonderildi'),
    yanitGelen: countOf(({ asama }) => asama === 'yanit_geldi'),
    mutabik: countOf(({ yanit }) => yanit === 'mutabik'),
    farkli: countOf(({ yanit }) => yanit === 'mutabik_degil'),
    gecikmis: countOf(({ gecikti }) => gecikti),
    gorevsizFarkli: countOf(
      (letter) => letter.yanit === 'mutabik_degil' && !letter.gorevId && !isSettled(letter),
    ),
  };
}

/**
 * The lookup takes the company along with the period. What isn't found is reported as an error of
 * the `periodId` field, not as a general failure.
 */
export function requireLetterPeriod(
  ctx: HandlerContext,
  companyId: string,
  periodId: string,
): FiscalPeriodRow {
  const period = donemOf(ctx.db, companyId, periodId);
  if (!period)
    throw fieldError(
      'periodId',
      bulunamadiIletisi('Seçilen mali dönem', 'Listeden geçerli bir dönem seçin.'),
    );
  return period;
}

/**
 * The month that must be open is the one of today, not of the balance: a letter as of 2025-12-31
 * that is changed on 2026-01-15 needs January 2026.
 */
export function assertLettersOpen(ctx: HandlerContext, companyId: string): void {
  assertWritableCompany(ctx, companyId);
  ctx.assertMonthOpen(companyId, todayOf(ctx));
}

/**
 * The row has to be loaded first, since the company to check is known only from it.
 */
export function requireLetter(ctx: HandlerContext, id: string): ReconciliationLetterRow {
  const letter = requireRecord(ctx, reconciliationLetters, id, 'Mutabakat mektubu');
  assertLettersOpen(ctx, letter.companyId);
  return letter;
}

/**
 * Taking a letter out of the archive can't go through this guard, which would refuse it;
 * `requireLetter` is the one that lets archived letters pass.
 */
export function requireActiveLetter(ctx: HandlerContext, id: string): ReconciliationLetterRow {
  const letter = requireLetter(ctx, id);
  if (letter.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki mektup değiştirilemez; önce arşivden çıkarın.');
  return letter;
}

/**
 * No date is fine, and so is today; only earlier days are refused. It fits the overdue rule in
 * `mektupDto`, by which a reminder for today isn't late.
 */
export function requireReminderNotPast(ctx: HandlerContext, date: string | null): void {
  if (date && date < todayOf(ctx))
    throw fieldError(
      'hatirlatmaTarihi',
      'Hatırlatma tarihi bugünden önce olamaz. Bugünü ya da ileri bir tarihi seçin.',
    );
}

/** Writes the changes and audits them beside what they replaced. */
export function changeLetter(
  ctx: HandlerContext,
  letter: ReconciliationLetterRow,
  version: number,
  changes: Partial<ReconciliationLetterRow>,
  reason: string,
): CariMektup {
  const { id, companyId } = letter;
  // `id` and `version` follow the spread, so nothing in `changes` can turn the write to another
  // row or version.
  const after = saveWithHistory(reconciliationLetters, { ...changes, id, version }, ctx.repo, reason);
  // Keeps just the fields that are being changed, so that both sides of the audit entry match.
  // Changing `status` to `arsiv` leaves `{ status: 'aktif' }` here.
  const before = Object.fromEntries(Object.entries(letter).filter(([field]) => field in changes));
  auditRecord(ctx, { table: 'reconciliation_letters', id, companyId, before, after: changes });
  return mektupDto(after, todayOf(ctx));
}
