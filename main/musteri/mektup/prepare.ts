/*
 * Works out which counterparties of a company can get a balance confirmation letter on a given
 * date, and writes the letters for those picked. hesaplaAdaylar chooses the ledger and gathers
 * balances and warnings in steps with pauses between them, storing nothing itself;
 * candidatesToWrite puts the checks needed for writing in front of it. Its result goes to
 * prepareLetters, which runs without a pause and takes amounts, names and source from that result,
 * but reads the existing letters and the next number from the database again. Candidates and
 * letters are matched by the ledger key, anahtar.
 */
import { setImmediate } from 'node:timers/promises';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  CariMektup,
  cariMutabakatAdaylar,
  cariMutabakatUret,
} from '#shared/contracts/musteri/cari-mutabakat.ts';
import { withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { CARI_MUTABAKAT_HESAP_ONEKLERI, mektupNo } from '#shared/musteri/mektup/codes.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { reconciliationLetters } from '../../db/schema/index.ts';
import { ledgerCurrencies } from '../../db/stores/belge/current-ledger.ts';
import { isCard } from '../../db/stores/belge/newer-uploads.ts';
import {
  listReconciliationLetters,
  nextLetterSequence,
} from '../../db/stores/musteri/reconciliation-letters.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { assertCustomerAccess } from '../access.ts';
import { linkDoubts, linkedCustomers } from '../muavin/links.ts';
import { nextOpeningDoubt } from '../muavin/next-opening.ts';
import { paidInOtherCurrency } from '../muavin/other-currency.ts';
import { advancesApart, claimsApart, letterBalances } from './balances.ts';
import { assertLettersOpen, mektupDto, requireLetterPeriod, requireReminderNotPast } from './letters.ts';

type Candidates = ResultOf<typeof cariMutabakatAdaylar>;
type Request = InputOf<typeof cariMutabakatUret>;

/** The active letters on the same day in the same currency, by the counterparty's key. */
const writtenLetters = (
  db: Db,
  { companyId, yon, tarih }: Pick<Request, 'companyId' | 'yon' | 'tarih'>,
  para: string,
) =>
  new Map(
    listReconciliationLetters(db, { companyId, period: { startDate: tarih, endDate: tarih } })
      .filter(({ direction, currency }) => direction === yon && currency === para)
      .map((letter) => [letter.counterpartyKey, letter]),
  );

/**
 * The ledger choice decides everything after it: balances, opening doubts, claims, advances and
 * payments are worked out from the same choice.muavin, so the figures and the warnings about them
 * speak of one ledger. A date outside the period fails on its field, while a missing ledger is a
 * normal answer with a reason.
 */
export async function hesaplaAdaylar(
  { companyId, periodId, yon, tarih, para }: InputOf<typeof cariMutabakatAdaylar>,
  ctx: HandlerContext,
): Promise<Candidates> {
  assertCustomerAccess(ctx);
  const { db } = ctx;
  const { startDate, endDate } = requireLetterPeriod(ctx, companyId, periodId);
  // The dates are compared as text, which gives calendar order for year-month-day strings. Both
  // ends of the period are allowed.
  if (tarih < startDate || tarih > endDate)
    throw fieldError(
      'tarih',
      `Bakiye tarihi seçili dönemin (${formatDateTR(startDate)} – ${formatDateTR(endDate)}) içinde olmalıdır. Dönem içinde bir tarih seçin.`,
    );
  const accountPrefix = CARI_MUTABAKAT_HESAP_ONEKLERI[yon];
  const paralar = ledgerCurrencies(db, { companyId, accounts: [accountPrefix], until: tarih });
  // The promise form of setImmediate is handed over as the pause, so that other work on the event
  // loop can get its turn during a long calculation.
  const choice = await withPauses(
    muavinUntil(db, { companyId, accountPrefix, asOf: tarih, currency: para }),
    setImmediate,
  );
  // The null kaynak makes prepareLetters refuse with this same neden. The currencies were read
  // before the choice so that this answer can carry them too.
  if (choice.durum === 'eksik')
    return { kaynak: null, neden: choice.neden, paralar, uyarilar: [], adaylar: [] };

  const { detail, partiler, kaynak: tur, currency, not } = choice.muavin;
  const { batch } = detail;
  // Kept whole as well as taken apart, because paidInOtherCurrency below needs these balances as
  // its input.
  const known = await withPauses(
    letterBalances(db, choice.muavin, { companyId, accountPrefix, asOf: tarih }),
    setImmediate,
  );
  const { balances, missing, contradictionOf } = known;
  const openingDoubt = await withPauses(
    nextOpeningDoubt(db, choice.muavin, { companyId, accountPrefix, asOf: tarih, apart: true }),
    setImmediate,
  );
  // Claims kept apart are looked up only for the customer side; for the other side the null turns
  // into an empty list where the warnings are built.
  const claimsOf =
    yon === 'musteri'
      ? await withPauses(claimsApart(db, choice.muavin, { companyId, asOf: tarih }), setImmediate)
      : null;
  const paid = await withPauses(
    paidInOtherCurrency(db, choice.muavin, { companyId, accountPrefix, asOf: tarih }, known),
    setImmediate,
  );
  // Must come before advancesApart, whose callback finds the customer id of an account code
  // through this map.
  const linked = linkedCustomers(db, companyId)(tarih);
  const advanceOf = await withPauses(
    advancesApart(db, choice.muavin, { companyId, yon, asOf: tarih }, (code) => linked.get(code)?.id),
    setImmediate,
  );
  const doubtsOf = linkDoubts(db, companyId);
  // Uses the currency the ledger was chosen in, not the requested para. A letter of the same day
  // in another currency therefore doesn't mark the counterparty as written.
  const written = writtenLetters(db, { companyId, yon, tarih }, currency);
  const uyarilar = missing ? [missing] : [];
  // The newest may be another customer's card, of which a letter doesn't tell.
  const shown = partiler.find((ledger) => !isCard(db, ledger.batch.id)) ?? detail;
  // Only the label comes from shown; batchId, tur and the currency stay those of the chosen
  // ledger. When each of the ledgers is a card, shown is the chosen one again.
  const etiket =
    shown.kaynak === 'yevmiye'
      ? 'Programdaki yevmiyeden türetilen muavin'
      : `Muavin dosyası: ${shown.batch.fileId ? shown.fileName : 'adsız dosya'}`;
  // With no balances there is still a kaynak, and neden explains the empty list. prepareLetters
  // doesn't stop at that: it reports each requested key as skipped.
  return {
    kaynak: { batchId: batch.id, etiket, tur, para: currency, not },
    neden: balances.length
      ? null
      : `Muavinde ${accountPrefix} hesap grubunun ${formatDateTR(tarih)} tarihine kadar hareketi yok. Satırlarda yalnız cari kodu varsa muavini hesap koduyla birlikte yükleyin.`,
    paralar,
    uyarilar,
    adaylar: balances.map((balance) => {
      // Customers and payments in another currency are looked up by the canonical code, letters by
      // the unchanged anahtar, since that is what prepareLetters stores as counterpartyKey.
      const code = canonicalCode(balance.anahtar);
      const [customer, letter] = [linked.get(code), written.get(balance.anahtar)];
      const unvan = customer?.title ?? balance.unvan;
      const advance = advanceOf(balance);
      // The title on the customer's card wins over the ledger's name, yet doubtsOf is given the
      // ledger's name beside the customer. The shared warnings are repeated in each row, so a
      // row's list is complete by itself and can become the letter's note. A check with nothing to
      // say leaves null, undefined or false, which the closing flatMap drops.
      return {
        ...balance,
        unvan,
        vergiNo: customer?.taxNo?.trim() || null,
        musteriId: customer?.id ?? null,
        mevcutMektupId: letter?.id ?? null,
        mevcutMektupNo: letter?.letterNo ?? null,
        uyarilar: [
          ...uyarilar,
          ...doubtsOf([{ key: balance.anahtar, name: balance.unvan, customer }]),
          contradictionOf(balance.anahtar),
          openingDoubt(balance.anahtar),
          paid.get(code),
          ...(claimsOf?.(balance.anahtar) ?? []).map(
            ({ place, owed }) =>
              `${unvan} firmasından ${formatMoneyMinor(owed, currency)} alacak ${place} duruyor; mektup bu alacağı içermez.`,
          ),
          advance > 0 &&
            `${unvan} firmasının ${formatMoneyMinor(advance, currency)} avansı ${yon === 'musteri' ? 'alınan sipariş avanslarında (340)' : 'verilen sipariş avanslarında (159)'} duruyor; mektup bu avansı içermez.`,
        ].flatMap((warning) => warning || []),
      };
    }),
  };
}

/**
 * Not an async function, so a failed check here throws at once instead of rejecting a promise. The
 * checks come first to spare the long calculation when no letter may be written.
 */
export function candidatesToWrite(request: Request, ctx: HandlerContext): Promise<Candidates> {
  assertCustomerAccess(ctx);
  assertLettersOpen(ctx, request.companyId);
  requireReminderNotPast(ctx, request.hatirlatmaTarihi);
  return hesaplaAdaylar(request, ctx);
}

/**
 * Goes through the requested keys once each and answers with the letters written and the keys
 * skipped, each with its reason. A missing source or an unconfirmed warning stops the whole
 * request before the first letter is saved.
 */
export function prepareLetters(
  request: Request,
  ctx: HandlerContext,
  { kaynak, neden, uyarilar: kapsam, adaylar }: Candidates,
) {
  const { companyId, periodId, yon: direction, tarih: asOfDate } = request;
  if (!kaynak)
    throw new ZvError(
      'DOGRULAMA',
      neden ?? 'Bu dönem için muavin bulunamadı; bakiye bulunamadığı için mektup hazırlanamaz.',
    );
  const byKey = new Map(adaylar.map((aday) => [aday.anahtar, aday]));
  // Keys without a candidate drop out here without a word, because the loop below reports them in
  // atlanan.
  const chosen = request.anahtarlar.flatMap((anahtar) => byKey.get(anahtar) ?? []);
  // The Set keeps each text once, as the rows repeat the shared warnings. With kapsam [A] and
  // chosen rows [A, B] and [A, C], the message reads "A B C".
  const warnings = [...new Set([...kapsam, ...chosen.flatMap(({ uyarilar }) => uyarilar)])].join(' ');
  if (warnings && !request.kapsamUyarisiOnaylandi)
    throw new ZvError(
      'DOGRULAMA',
      `${kapsam.length ? 'Muavin kapsamı eksik olabilir: ' : ''}${warnings} Mektup karşı tarafa giden resmî bir belgedir; yine de hazırlamak için kapsam uyarısını onaylayın.`,
    );

  // Read again because letters may have been written while the candidates were being worked out;
  // their mevcutMektupId isn't relied on here.
  const letters = writtenLetters(ctx.db, request, kaynak.para);
  const year = Number(asOfDate.slice(0, 4));
  const firstSequence = nextLetterSequence(ctx.db, companyId, year);
  const olusan: CariMektup[] = [];
  const atlanan: { anahtar: string; neden: string }[] = [];
  // The Set matters for more than speed: letters was read before the loop and isn't updated in it,
  // so a key requested twice would otherwise get two letters.
  for (const anahtar of new Set(request.anahtarlar)) {
    const aday = byKey.get(anahtar);
    if (!aday) {
      atlanan.push({
        anahtar,
        neden: `"${anahtar}" için ${formatDateTR(asOfDate)} tarihine kadar muavinde hareket bulunamadı; bakiye bulunamadığı için mektup hazırlanmadı.`,
      });
      continue;
    }
    const scope = { companyId, periodId, direction, counterpartyKey: anahtar, asOfDate };
    const written = letters.get(anahtar);
    if (written) {
      atlanan.push({
        anahtar,
        neden: `${aday.unvan} için aynı tarihte etkin mektup zaten var (${written.letterNo}); yenisi hazırlanmadı.`,
      });
      continue;
    }
    const warning = aday.uyarilar.join(' ');
    // Counting the letters written, not the keys visited, leaves no gap for skipped ones. If the
    // sequence starts at 7 and the second of three keys is skipped, the others get 7 and 8.
    const letterNo = mektupNo(year, firstSequence + olusan.length);
    // The figures, name and source label are stored on the letter itself. A later reply is
    // measured against this balanceMinor, not against a newly calculated balance.
    const letter = saveWithHistory(
      reconciliationLetters,
      {
        ...scope,
        letterNo,
        accountPrefix: CARI_MUTABAKAT_HESAP_ONEKLERI[direction],
        counterpartyName: aday.unvan,
        customerId: aday.musteriId,
        taxNo: aday.vergiNo,
        currency: kaynak.para,
        sourceBatchId: kaynak.batchId,
        sourceLabel: kaynak.etiket,
        entryCount: aday.hareketSayisi,
        debitTotalMinor: aday.borcMinor,
        creditTotalMinor: aday.alacakMinor,
        balanceMinor: aday.bakiyeMinor,
        reminderDate: request.hatirlatmaTarihi,
        note: warning ? `Kapsam uyarısı onaylandı: ${warning}` : null,
      },
      ctx.repo,
      'Mutabakat mektubu hazırlandı',
    );
    auditRecord(ctx, {
      table: 'reconciliation_letters',
      id: letter.id,
      companyId,
      after: {
        letterNo,
        counterparty: aday.unvan,
        asOfDate,
        balanceMinor: aday.bakiyeMinor,
        source: kaynak.etiket,
        coverageWarning: warning || null,
      },
    });
    olusan.push(mektupDto(letter, todayOf(ctx)));
  }
  return { olusan, atlanan };
}
