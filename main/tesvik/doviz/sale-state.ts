// What becomes of a sale. Its realisation freezes the calculation and takes from the limits.
import type { InputOf } from '#shared/contracts/define.ts';
import type { dovizIslemDurum } from '#shared/contracts/tesvik/doviz/operations.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { DD_ISLEM_DURUMU_ADLARI, gecisGecerli } from '#shared/parametre/doviz/islem-turleri.ts';
import { DD_LIMIT_TURU_ADLARI, type LimitDurumu } from '#shared/tesvik/doviz/limit.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { ddTransactions } from '../../db/schema/index.ts';
import { listDdPayments } from '../../db/stores/tesvik/doviz/payments.ts';
import { type DdTransactionRow, findDdTransactionByKey } from '../../db/stores/tesvik/doviz/transactions.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { requireOpenTransaction } from './access.ts';
import { destekDto, minorOf } from './dto.ts';
import { ddParametreleri, islemHesabi, limitOkuyucu } from './inputs.ts';
import { saleView } from './records.ts';
import { dosyaFormTarihi, type FrozenSale, hasRealized } from './transaction-view.ts';

type Change = InputOf<typeof dovizIslemDurum>;

/**
 * Moves a sale to another state. The transition, and for a realisation or a return to preparation
 * its own checks, run before the write, so a refused change leaves the row as it was.
 */
export function changeSaleState(input: Change, ctx: HandlerContext) {
  const { companyId, id, version, target, reason } = input;
  const sale = requireOpenTransaction(ctx, companyId, id);
  if (!gecisGecerli(sale, target))
    throw new ZvError(
      'DOGRULAMA',
      `“${DD_ISLEM_DURUMU_ADLARI[sale.state]}” durumundaki işlem “${DD_ISLEM_DURUMU_ADLARI[target]}” yapılamaz.`,
    );
  // Just two targets change more than the state. For the others nothing is added, so a realised
  // sale that is cancelled keeps its frozen calculation and used amounts in the row.
  const realisation =
    target === 'gerceklesti' ? realise(ctx, sale, input) : target === 'hazirlik' ? takeBack(ctx, sale) : {};
  const saved = saveWithHistory(
    ddTransactions,
    { id, version, state: target, stateReason: reason, ...realisation },
    ctx.repo,
    reason,
    { action: 'status' },
  );
  // The amounts taken from the limits are recorded with the new state, so the audit trail shows
  // what a realisation used and that a return to preparation cleared it.
  auditRecord(ctx, {
    table: 'dd_transactions',
    id,
    companyId,
    before: { state: sale.state },
    after: {
      state: target,
      reference: saved.reference,
      usedSalesMinor: saved.usedSalesMinor,
      usedSupportMinor: saved.usedSupportMinor,
    },
    reason,
  });
  return saleView(ctx, saved);
}

/** A sale that was entered wrongly is prepared anew: what its realisation froze and took from the limits is gone. */
function takeBack({ db }: HandlerContext, sale: DdTransactionRow) {
  // A sale that was never realised, such as one cancelled during preparation, has nothing to
  // clear.
  if (!hasRealized(sale)) return {};
  // Payments rest on the realised sale, so they have to be archived before its figures are
  // removed.
  if (listDdPayments(db, [sale.id]).length)
    throw new ZvError(
      'DOGRULAMA',
      'Bu satışın destek ödeme kayıtları var. Hazırlığa döndürmek için önce onları arşive alın.',
    );
  // Clearing dupKey frees the receipt, so it can be used again by this sale or another. The
  // reference itself stays and serves as the default at the next realisation.
  return { realizedAt: null, dupKey: null, usedSalesMinor: null, usedSupportMinor: null, frozenJson: null };
}

/** However a receipt is typed, it stays the same one. */
const receiptKey = (reference: string) => reference.replace(/\s+/g, '').toLocaleUpperCase('tr');

/**
 * Checks a sale in order, from the receipt to the date, the calculation and the limits, and
 * returns the columns to store. It writes nothing itself; changeSaleState saves the result
 * together with the new state.
 */
function realise(
  ctx: HandlerContext,
  sale: DdTransactionRow,
  { reference: typed, confirmWithoutLimit }: Change,
) {
  const { companyId, saleDate } = sale;
  const today = todayOf(ctx);
  const reference = typed ?? sale.reference;
  if (!reference) throw fieldError('reference', 'Banka dekont ya da referans numarasını yazın.');
  // Spaces and letter case do not count: "ab 12" and "AB12" both give the key "AB12", so the
  // second is refused as a duplicate within the company.
  const dupKey = receiptKey(reference);
  const other = findDdTransactionByKey(ctx.db, companyId, dupKey);
  if (other)
    throw fieldError(
      'reference',
      `Bu dekont ${formatDate(other.saleDate)} tarihli satışta kullanılmış; her satış kendi dekontuyla kaydedilir.`,
    );
  // A sale dated today passes; just a later date is refused.
  if (saleDate > today)
    throw new ZvError(
      'DOGRULAMA',
      `Satış tarihi (${formatDate(saleDate)}) henüz gelmedi. Gerçekleşen satışın tarihini düzeltip yeniden deneyin.`,
    );

  const parameters = ddParametreleri(ctx.db);
  // The same reader serves the calculation and the checks below, so both see the same limits.
  const limitsOn = limitOkuyucu(ctx.db, companyId, today, parameters);
  const limits = limitsOn(saleDate);
  const formDate = dosyaFormTarihi(ctx.db, sale.fileId);
  const result = islemHesabi(sale, parameters, limitsOn, formDate);
  const { satisTl, brutDestek } = result.talep;
  const usedSalesMinor = minorOf(satisTl.value);
  // Tested against null, since the used amount is fixed from here on and an unknown one could not
  // be taken from the limit.
  if (usedSalesMinor === null)
    throw new ZvError(
      'DOGRULAMA',
      `Satışın TL karşılığı bilinmeden işlem gerçekleşti olarak kaydedilemez; kullandığı limit sonradan düzeltilemez. ${satisTl.note ?? 'Tutarı ve kuru kontrol edin.'}`,
    );
  // The user's consent waives just the missing confirmation. A limit that has been confirmed is
  // still checked by assertFits.
  if (!confirmWithoutLimit) assertConfirmed(limits);
  assertFits(limits, { satis: satisTl.value, destek: brutDestek.value }, today);

  const calculation = destekDto(result, sale.kind);
  // Keeps the result together with the inputs it came from, so later changes to parameters, rates
  // or limits do not alter what was recorded. The remaining limits are those read before this sale
  // is saved.
  const frozen: FrozenSale = {
    calculation,
    asOf: today,
    calculationVersion: result.hesapSurumu,
    parameters: calculation.parameters,
    inputs: {
      kind: sale.kind,
      saleDate,
      basisDate: sale.basisDate,
      formDate,
      currency: sale.currency,
      amountMinor: sale.amountMinor,
      rate: sale.rate,
      rateUnit: sale.rateUnit,
      rateSource: sale.rateSource,
      commissionRate: sale.commissionRate,
      deductionsJson: sale.deductionsJson,
      remaining: limits.map(({ limitTuru, kalan }) => ({
        limitType: limitTuru,
        remaining: toFigureDto(kalan),
      })),
    },
  };
  // Unlike the sales amount, the support may still be unknown here and is then stored as null.
  return {
    reference,
    dupKey,
    realizedAt: ctx.now,
    usedSalesMinor,
    usedSupportMinor: minorOf(brutDestek.value),
    frozenJson: canonicalJson(frozen),
  };
}

const isConfirmed = ({ teyitGuncel }: LimitDurumu) => teyitGuncel !== 'yok';
const namesOf = (limits: readonly LimitDurumu[]) =>
  limits.map(({ limitTuru }) => DD_LIMIT_TURU_ADLARI[limitTuru].toLocaleLowerCase('tr')).join(' ve ');

/**
 * Gathers the limits without a confirmation into one message, so the user does not meet them one
 * at a time.
 */
function assertConfirmed(limits: readonly LimitDurumu[]): void {
  const open = limits.filter((limit) => !isConfirmed(limit));
  if (open.length)
    throw fieldError(
      'confirmWithoutLimit',
      `Bankadan ${namesOf(open)} teyidi girilmemiş. Teyidi Genel sekmesinde girin ya da “Limit teyidi olmadan kaydet” seçeneğini işaretleyin.`,
    );
}

/** The bank took the sale, so a confirmed limit that it exceeds is out of date. */
function assertFits(
  limits: readonly LimitDurumu[],
  used: Readonly<Record<LimitDurumu['limitTuru'], Decimal | null>>,
  today: string,
): void {
  // Limits without a confirmation are skipped; whether they may stay open was settled before this
  // call.
  for (const { limitTuru, kalan, donem } of limits.filter(isConfirmed)) {
    const taken = used[limitTuru];
    // Using up the limit exactly is allowed: with 100 remaining, 100 passes and 101 is refused. A
    // remaining amount of zero is still compared, because a Decimal object is truthy; an unknown
    // amount on either side is let through. If the period is already over, the message asks for a
    // confirmation dated no later than its end.
    if (kalan.value && taken?.greaterThan(kalan.value))
      throw new ZvError(
        'DOGRULAMA',
        `${DD_LIMIT_TURU_ADLARI[limitTuru]} aşılıyor: bu satış ${formatTRY(taken)} kullanır, kalan ${formatTRY(kalan.value)}. Banka satışı kabul ettiyse güncel limit teyidini ${donem.bitis < today ? `en geç ${formatDate(donem.bitis)} tarihiyle ` : ''}girip yeniden deneyin.`,
      );
  }
}
