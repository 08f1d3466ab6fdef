// Between the bank offers on record and the rows of the loan comparison.

import type { OperationOutput } from '#shared/contracts/registry.ts';
import { MAX_OFFERS } from '#shared/karar/araclar/loan-comparison.ts';
import { fractionToPercentText, minorToMoneyText } from '../../form/convert.ts';
import { offerItem } from '../araclar/credit.ts';
import type { FormValues, Scalars } from '../form/config.ts';

/**
 * Narrowed to the fields that importedOffers reads, so rows from another procedure fit as long as
 * they carry these.
 */
type Offer = Pick<
  OperationOutput<'teklifAktarim.aktar'>['created'][number],
  | 'id'
  | 'bankId'
  | 'currency'
  | 'amountMinor'
  | 'nominalRate'
  | 'termMonths'
  | 'frequency'
  | 'principalMethod'
  | 'upfrontFeeMinor'
  | 'taxRate'
>;

/** Only offers in the first one's currency: rates of two currencies can't be ranked. */
export function importedOffers(
  offers: readonly Offer[],
  bankName: (id: string) => string,
): { values: FormValues; message: string } {
  // With no offers the currency falls back to TRY and the result has an empty offers list.
  const currency = offers[0]?.currency ?? 'TRY';
  const comparable = offers.filter((offer) => offer.currency === currency);
  // The limit is applied after the currency filter, so offers in another currency do not use up
  // places.
  const taken = comparable.slice(0, MAX_OFFERS);
  // offerItem() comes first to supply a complete blank row, and the fields after it override its
  // defaults. Any method other than esit_anapara becomes esit_taksit, balon included, which is why
  // the message below mentions it. A fee of zero or null leaves the field empty. sourceId keeps
  // the link to the record, and OfferExport uses it to avoid sending the same offer back.
  const rows = taken.map(
    (offer): Scalars => ({
      ...offerItem(),
      label: `${bankName(offer.bankId)} · ${offer.termMonths} ay`,
      principalMinor: minorToMoneyText(offer.amountMinor),
      rate: fractionToPercentText(offer.nominalRate),
      rateUnit: 'yillik',
      yearlyMethod: 'nominal',
      termMonths: String(offer.termMonths),
      frequency: offer.frequency,
      type: offer.principalMethod === 'esit_anapara' ? 'esit_anapara' : 'esit_taksit',
      feesMinor: offer.upfrontFeeMinor ? minorToMoneyText(offer.upfrontFeeMinor) : '',
      'tax.mode': 'elle',
      'tax.bsmvRate': fractionToPercentText(offer.taxRate),
      'tax.kkdfRate': '0',
      sourceId: offer.id,
    }),
  );
  // Conditions that fail leave false in the list, and filter(Boolean) removes them. With
  // MAX_OFFERS at 5, eight offers of which six share the first one's currency give 5 transferred,
  // 6 - 5 = 1 over the limit and 8 - 6 = 2 in another currency.
  const message = [
    `${rows.length} teklif aktarıldı; oran nominal yıllık kabul edildi ve faiz vergisi BSMV alanına yazıldı.`,
    comparable.length > taken.length &&
      `${comparable.length - taken.length} teklif beş teklif sınırı nedeniyle alınmadı.`,
    offers.length > comparable.length &&
      `${offers.length - comparable.length} teklif ${currency} dışında bir para biriminde olduğu için alınmadı.`,
    taken.some(({ principalMethod }) => principalMethod === 'balon') &&
      'Balon yöntemli teklifler eşit taksit olarak aktarıldı.',
  ]
    .filter(Boolean)
    .join(' ');
  // A single offer gets a blank second row, so the form opens with something to compare it
  // against.
  return { values: { currency, offers: rows.length === 1 ? [...rows, offerItem()] : rows }, message };
}

/**
 * Zero counts are falsy and drop out with filter(Boolean), so a part with nothing to report leaves
 * no stray "0" in the text.
 */
export const transferMessage = (
  { created, skipped }: OperationOutput<'teklifAktarim.aktar'>,
  alreadyRegistered: number,
): string =>
  [
    created.length
      ? `${created.length} teklif Teklif Karşılaştırma kayıtlarına aktarıldı.`
      : 'Yeni teklif kaydı oluşturulmadı.',
    skipped.length && `${skipped.length} teklif atlandı.`,
    ...skipped.map(({ label, reason }) => `${label}: ${reason}`),
    alreadyRegistered &&
      `${alreadyRegistered} teklif zaten Teklif Karşılaştırma kaydından alındığı için yeniden gönderilmedi.`,
  ]
    .filter(Boolean)
    .join(' ');
