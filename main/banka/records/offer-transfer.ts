// Offers that were worked out in the loan comparison calculator, taken into the register.

import { monthlyRateOf, nominalYearlyRate, periodRateFromMonthly } from '#shared/banka/kredi/rates.ts';
import { loanTaxRates } from '#shared/banka/kredi/taxes.ts';
import { offerIntervalMonths } from '#shared/banka/kredi/terms.ts';
import { type CalculatorOffer, teklifAktarimAktar } from '#shared/contracts/banka/offer-transfer.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { readDecimal } from '#shared/text/display.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { offers } from '../../db/schema/index.ts';
import { listOffers, type OfferRow } from '../../db/stores/banka/offers.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveBank, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { planSummary } from './offers.ts';
import { announce } from './writer.ts';

/**
 * Rates are stored as text with this many decimals, so 0.6 becomes '0.600000'.
 */
const RATE_PLACES = 6;

export function registerTeklifAktarimService(router: Router): void {
  router.handle(teklifAktarimAktar, transferOffers);
}

/**
 * Turns a calculator offer into the terms the register stores. The label opens each error text
 * because one request may carry several offers.
 */
function convertOffer(
  offer: CalculatorOffer,
  currency: string,
  label: string,
  parameters: ParameterSet,
  today: string,
) {
  const { bsmv, kkdf, errors } = loanTaxRates(offer.tax, currency, parameters, today);
  if (errors.length) throw new ZvError('DOGRULAMA', `${label}: ${errors.join(' ')}`);
  // A missing rate stops the transfer instead of passing as no tax. A rate of 0 is a decimal
  // object and therefore truthy, so an untaxed offer gets through.
  if (!bsmv || !kkdf)
    throw new ZvError(
      'DOGRULAMA',
      `${label}: faiz vergisi oranı Parametreler defterinde bulunamadı. BSMV ve KKDF oranlarını "elle" seçip girin, sonra yeniden aktarın.`,
    );
  // The register divides its rate by the months of a period; it must come back to the calculator's period rate.
  const months = offerIntervalMonths(offer.frequency);
  // The rate goes from the calculator's unit to a month, then to a payment period, and from there
  // to a nominal year. With monthly payments, 0.04 a month gives 0.04 × 12 = '0.480000'.
  const monthly = monthlyRateOf(D(offer.rate), offer.rateUnit, offer.yearlyMethod);
  const nominalRate = nominalYearlyRate(periodRateFromMonthly(monthly, months, offer.yearlyMethod), months);
  return {
    amountMinor: offer.principalMinor,
    termMonths: offer.termMonths,
    frequency: offer.frequency,
    principalMethod: offer.type,
    upfrontFeeMinor: offer.feesMinor,
    nominalRate: nominalRate.toFixed(RATE_PLACES),
    taxRate: bsmv.plus(kkdf).toFixed(RATE_PLACES),
  };
}

const TERMS = ['amountMinor', 'termMonths', 'frequency', 'principalMethod'] as const;

/**
 * Rates are compared as numbers, so '0.6' and '0.600000' are equal; a stored rate that can't be
 * read matches nothing. Fee and tax rate play no part, so offers that differ only in these count
 * as the same.
 */
const sameOffer = (stored: OfferRow, terms: ReturnType<typeof convertOffer>) =>
  TERMS.every((term) => stored[term] === terms[term]) &&
  readDecimal(stored.nominalRate)?.equals(terms.nominalRate);

function transferOffers(
  { companyId, currency, items }: InputOf<typeof teklifAktarimAktar>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, companyId);
  if (!items.length) throw new ZvError('DOGRULAMA', 'Aktarılacak teklif yok.');
  // Read once, so all offers of a request are taxed by the same parameter set.
  const parameters = legalParameterSet(ctx.db).set;
  const { created, skipped }: ResultOf<typeof teklifAktarimAktar> = { created: [], skipped: [] };

  for (const [index, { bankId, offer }] of items.entries()) {
    // An offer without a name is numbered from 1, so the third item becomes '3. teklif'.
    const label = offer.label ?? `${index + 1}. teklif`;
    // Decided before the bank is checked, so an offer that came from the register is skipped even
    // if its bank has been closed since.
    if (offer.sourceId) {
      skipped.push({
        label,
        reason: 'Bu teklif zaten Teklif Karşılaştırma kaydından alınmıştı; yeniden oluşturulmadı.',
      });
      continue;
    }
    // The path names the item, which lets the client show the error beside the right offer.
    requireActiveBank(ctx, bankId, `items.${index}.bankId`);
    const terms = convertOffer(offer, currency, label, parameters, localDateIso(ctx.nowDate));
    // The stored offers are read again for each item, so one created earlier in this same request
    // is found too. The comparison needs the converted terms, hence the conversion above it.
    if (
      listOffers(ctx.db, { companyIds: [companyId], bankId, currency, statuses: ['aktif'] }).some((stored) =>
        sameOffer(stored, terms),
      )
    ) {
      skipped.push({
        label,
        reason: 'Aynı banka, tutar, vade ve oranla aktif bir teklif zaten var; yeniden oluşturulmadı.',
      });
      continue;
    }
    const note = `Mevzuat > Hesaplayıcılar > Kredi Karşılaştırma ekranından aktarıldı (${label}).`;
    const values = { companyId, bankId, currency, ...terms, note };
    // Throws if no plan can be worked out, before anything of this offer is saved. There is no
    // form with single fields here, so its errors all point at the item.
    const planJson = planSummary(ctx, values, `items.${index}.offer`);
    const after = saveWithHistory(
      offers,
      { ...values, planJson },
      ctx.repo,
      'Kredi Karşılaştırma ekranından aktarıldı',
    );
    announce(ctx, { table: 'offers', id: after.id, companyId, after });
    created.push(after);
  }
  return { created, skipped };
}
