/*
 * Tells in a sentence for the user why a saved reconciliation no longer fits the records, or gives
 * null while it does. outdatedMatch answers from a cache or asks judge, which goes from cheap to
 * costly: first invoices that the list lacks, then signs that something changed since the save,
 * and only after such a sign a full new comparison. A change is reported if that comparison comes
 * out differently or can't be made. The work is done in generators, so a caller can pause between
 * steps.
 */
import { InvoiceIndex } from '#shared/beyanname/efatura/merge.ts';
import type { FaturaSatiri } from '#shared/beyanname/mutabakat/invoice-list.ts';
import { countsOf } from '#shared/beyanname/mutabakat/matching/outcome.ts';
import { type MutabakatSonucu, mutabakatSonucuSchema } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import type { Steps } from '#shared/data/steps.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type Basis, outdatedBy } from '#shared/money/settled.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatInteger, formatMoney } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { ledgerBatches, reconciliationMatches } from '../../db/schema/index.ts';
import { etiketOf, ledgersOf } from '../../db/stores/belge/current-ledger.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { einvoicesLoadedSince, invoiceChangedSince } from '../../db/stores/beyanname/einvoices.ts';
import { getReconciliationFile } from '../../db/stores/beyanname/reconciliation-files.ts';
import type { ReconciliationMatchRow } from '../../db/stores/beyanname/reconciliation-matches.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { counterpartyOf } from '../efatura/stored.ts';
import { readListRows } from './list-rows.ts';
import { isPurchases, listsBeside } from './lists-in-use.ts';
import { hesaplaMutabakat, lastBookingDay } from './reconcile.ts';

/**
 * Goes without the stored result, which can be large; judge fetches the full row by id once it has
 * a change to weigh.
 */
type SavedMatch = Omit<ReconciliationMatchRow, 'resultJson'>;

const RENEW = 'Mutabakatı yeniden yapıp kaydedin.';

/**
 * What has come since a saved reconciliation and may have changed it: a ledger, a list of the same days or a return that it
 * compares.
 */
function changeSince(db: Db, saved: SavedMatch): string | null {
  // The first cause found is returned, so the text names one even where several apply. It is a
  // suspicion only: judge still compares before it reports.
  const { companyId, periodStart, periodEnd, accountPrefix, ledgerBatchId, createdAt, declaredBaseMinor } =
    saved;
  const isOpen = saved.unmatchedCount > 0;
  const what = `"${saved.title}" mutabakatı kaydedildikten sonra`;
  const [ledger] = ledgersOf(db, {
    companyId,
    accounts: [accountPrefix],
    from: periodStart,
    // What was open then may be booked since.
    until: isOpen ? lastBookingDay(periodEnd) : periodEnd,
    currency: 'TRY',
  });
  // Both must hold: another batch than the one used, and one created after the save. An older
  // batch that is chosen now, perhaps because the used one was archived, is left to the next
  // check.
  if (ledger && ledger.batch.id !== ledgerBatchId && ledger.batch.createdAt > createdAt)
    return `${what} muavin yenilendi (${etiketOf(ledger)}).`;
  if (findById({ db }, ledgerBatches, ledgerBatchId)?.status === 'arsiv')
    return `${what} muavini arşive alındı.`;
  const file = getReconciliationFile(db, saved.fileId);
  if (file?.status === 'arsiv') return `${what} ${file.fileName} listesi arşive alındı.`;
  const newer =
    file &&
    listsBeside(db, file, { from: periodStart, to: periodEnd }).find((list) => list.createdAt > createdAt);
  if (newer) return `${what} aynı günlerin faturalarını içeren ${newer.fileName} listesi yüklendi.`;
  const invoices = {
    companyId,
    direction: file && isPurchases(file) ? 'alis' : 'satis',
    from: periodStart,
    to: periodEnd,
  } as const;
  const changed = file?.format === 'xml' && invoiceChangedSince(db, invoices, createdAt);
  if (changed)
    return `${what} ${changed.invoiceNo} numaralı fatura ${changed.status === 'arsiv' ? 'arşive alındı' : 'arşivden çıkarıldı'}.`;
  // Without a list there is nothing more to check, and purchases aren't held against the VAT
  // return, so a later return can't change them.
  if (!file || isPurchases(file)) return null;
  const months = new Set(monthRange(monthOf(saved.periodStart), monthOf(saved.periodEnd)));
  // One shared month is enough: a return for January to March counts for a reconciliation of
  // February alone. Returns with the source 'turetilmis' are passed over.
  const later = listDeclarations(db, { companyId, kinds: ['kdv1'] }).find(
    ({ updatedAt, source, periodLabel }) =>
      updatedAt > createdAt &&
      source !== 'turetilmis' &&
      monthsOfPeriod(periodLabel).some((month) => months.has(month)),
  );
  if (!later) return null;
  // A null base means that no declared amount was known at the save, so the return is told as new
  // rather than changed.
  const happened = declaredBaseMinor === null ? 'beyannamesi kaydedildi' : 'beyannamesinin kaydı değişti';
  return `${what} ${later.periodLabel} KDV ${happened}.`;
}

/**
 * A base that the user typed must be handed to the new comparison again; otherwise that would look
 * it up, and the two results would differ for that reason alone.
 */
const isTyped = ({ beyan }: MutabakatSonucu) =>
  beyan.beyanMatrah.sources.some(({ kind }) => kind === 'girdi');

/**
 * The figures are compared as display text, so a difference too small to show doesn't count. An
 * unknown base has its own word and stays distinct from a base of zero.
 */
const basisOf = (result: MutabakatSonucu): Basis => {
  const { matchedCount, partialCount, unmatchedCount } = countsOf(result);
  const { value } = result.beyan.beyanMatrah;
  return {
    'eşleşen belge': formatInteger(matchedCount),
    'tutarı farklı belge': formatInteger(partialCount),
    'tek taraftaki belge': formatInteger(unmatchedCount),
    'toplam fark': formatMoney(result.ozet.toplamFark.value),
    'beyan edilen matrah': value === null ? 'bilinmiyor' : formatMoney(value),
  };
};

/**
 * Gives undefined where the stored JSON doesn't fit today's schema. judge then has nothing to
 * compare and lets the change itself count.
 */
export const resultOf = ({ resultJson }: { resultJson: string }): MutabakatSonucu | undefined =>
  mutabakatSonucuSchema.safeParse(parseJson(resultJson)).data;

/** The documents that differ, each with its amount: as many others may give the same sums. */
const differencesOf = ({ satirlar }: MutabakatSonucu): string =>
  satirlar
    .flatMap(({ durum, belgeNo, farkMinor }) => (durum === 'tam' ? [] : `${durum} ${belgeNo} ${farkMinor}`))
    .toSorted()
    .join('\n');

/** A list that was made of e-invoices lacks those that were loaded later; comparing it once more doesn't find them. */
function* invoiceMissing(db: Db, saved: SavedMatch): Steps<string | null> {
  const file = getReconciliationFile(db, saved.fileId);
  if (file?.format !== 'xml') return null;
  const days = { from: saved.periodStart, to: saved.periodEnd };
  const direction = isPurchases(file) ? 'alis' : 'satis';
  // Counted from the making of the list, not from the save: an invoice loaded between the two is
  // missing from the list as well.
  const loaded = einvoicesLoadedSince(db, { companyId: saved.companyId, direction, ...days }, file.createdAt);
  if (!loaded.length) return null;
  const listed: FaturaSatiri[] = [];
  // Lists beside this one are read too, since an invoice found in one of them isn't missing.
  for (const list of [file, ...listsBeside(db, file, days)])
    for (const row of (yield* readListRows(db, list.id)) ?? []) listed.push(row);
  const known = yield* InvoiceIndex.of(listed);
  const missing = loaded.filter(
    (row) =>
      !known.find({
        ettn: row.ettn,
        belgeNo: row.invoiceNo,
        tarih: row.issueDate,
        ...counterpartyOf(row),
      }),
  );
  const [first] = missing;
  if (!first) return null;
  const others = missing.length > 1 ? ` ve ${missing.length - 1} fatura daha` : '';
  return `"${saved.title}" mutabakatının listesinde sonradan yüklenen ${first.invoiceNo} numaralı fatura${others} yok. Listeyi e-faturalardan yeniden oluşturun. ${RENEW}`;
}

function* judge(db: Db, saved: SavedMatch): Steps<string | null> {
  const missing = yield* invoiceMissing(db, saved);
  if (missing) return missing;
  const change = changeSince(db, saved);
  if (!change) return null;
  const row = findById({ db }, reconciliationMatches, saved.id);
  const result = row && resultOf(row);
  if (!result) return `${change} ${RENEW}`;
  try {
    // Uses the saved days, account and list but names no ledger batch, so a renewed ledger can
    // come in. The access check is empty because there is a Db here but no user; the company is
    // that of the saved row.
    const today = yield* hesaplaMutabakat(
      { db, assertCompanyAccess() {} },
      {
        companyId: saved.companyId,
        dosyaId: saved.fileId,
        muavinBatchId: null,
        periodId: null,
        hesapOneki: saved.accountPrefix,
        baslangic: saved.periodStart,
        bitis: saved.periodEnd,
        beyanMatrahMinor: isTyped(result) ? saved.declaredBaseMinor : null,
      },
    );
    // Totals come first, then the single documents. If one invoice that was 500 off now fits and
    // another is 500 off instead, the counts and the sum stay equal, and only differencesOf tells
    // them apart.
    const differs =
      outdatedBy('Mutabakat', basisOf(result), basisOf(today), RENEW) ??
      (differencesOf(result) === differencesOf(today)
        ? null
        : `Mutabakat artık kayıtlara uymuyor: farklar başka belgelerde. ${RENEW}`);
    return differs && `${change} ${differs}`;
  } catch (error) {
    if (!(error instanceof ZvError)) throw error;
    // Its list or its ledger is gone.
    return `${change} ${RENEW}`;
  }
}

const judged = knownUntilWritten<string | null>();

/**
 * Why a saved reconciliation no longer fits. Books are read anew every night, and returns are saved again for a note:
 * what comes out the same today has changed nothing.
 */
export function* outdatedMatch(db: Db, saved: SavedMatch): Steps<string | null> {
  // Asks has before get, because null is an answer too: it means that the reconciliation still
  // fits.
  const known = judged(db);
  const outdated = known.has(saved.id) ? (known.get(saved.id) ?? null) : yield* judge(db, saved);
  known.set(saved.id, outdated);
  return outdated;
}
