// Stored rows as the calculators take them.
import { repeatedIn, withDoubts } from '#shared/data/repeated.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { fromMinor, minorToLira } from '#shared/money/minor.ts';
import { DD_LIMIT_TUKETEN_DURUMLAR } from '#shared/parametre/doviz/islem-turleri.ts';
import { DD_PARAMETRELER } from '#shared/parametre/doviz/parametreler.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { DD_ALAN_KAYNAGI_ADLARI } from '#shared/tesvik/doviz/alan-kaynaklari.ts';
import { type DestekSonucu, hesaplaDestek } from '#shared/tesvik/doviz/destek.ts';
import type { KalemGirdisi } from '#shared/tesvik/doviz/kalemler.ts';
import {
  DD_LIMIT_TURLERI,
  hesaplaLimitDurumu,
  type LimitDurumu,
  type LimitKaydi,
  type LimitKullanimi,
  limitDonemi,
} from '#shared/tesvik/doviz/limit.ts';
import { readDecimal } from '#shared/text/display.ts';
import { valueKey } from '#shared/text/folding.ts';
import { formatNumberTR } from '#shared/text/numbers.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import {
  type DdLimitEntryRow,
  listDdLimitEntriesOfCompany,
} from '../../db/stores/tesvik/doviz/limit-entries.ts';
import type { DdPositionItemRow } from '../../db/stores/tesvik/doviz/position-items.ts';
import {
  type DdTransactionRow,
  listDdTransactionsOfCompany,
} from '../../db/stores/tesvik/doviz/transactions.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { limitEntryValues, toSource } from './values.ts';

/**
 * A set, so that filtering the ledger costs one lookup for each version.
 */
const CODES = new Set(DD_PARAMETRELER.map(({ code }) => code));

/** The ledger's versions of the support's own parameters: every sale looks through them several times. */
export const ddParametreleri = (db: Db): ParameterSet =>
  legalParameterSet(db).set.filter(({ code }) => CODES.has(code));

/**
 * The amount is in whole minor units. parseDeductions fills all three fields, so users of this
 * type needn't test for gaps.
 */
export interface Deduction {
  name: string;
  amountMinor: number;
  verified: boolean;
}

/**
 * typeof gives "object" for null and for arrays as well, so both are excluded by hand.
 */
const isFields = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * The stored text is read field by field instead of being taken on faith. An entry {"name":
 * "Masraf", "amountMinor": 12.5, "verified": "true"} becomes "Masraf" with 0 and unverified: 12.5
 * is no whole number and "true" is no boolean.
 */
export function parseDeductions(text: string): Deduction[] {
  const list = parseJson(text);
  // Entries that aren't objects are dropped, others are kept with defaults. Only a real true
  // verifies a deduction, so a damaged value can't reduce the support as a verified one.
  return (Array.isArray(list) ? list : []).filter(isFields).map(({ name, amountMinor, verified }) => ({
    name: typeof name === 'string' ? name : '',
    amountMinor: Number.isSafeInteger(amountMinor) ? Number(amountMinor) : 0,
    verified: verified === true,
  }));
}

/**
 * Attaches a doubt to items that look entered twice, and leaves them in the list. The text tells
 * the user both ways out: archive one, or tell them apart by their descriptions.
 */
const withDoubtfulItems = (items: readonly DdPositionItemRow[]) =>
  withDoubts(
    items,
    repeatedIn(items, {
      // Kind, currency and description must all agree before two items are compared. Changing a
      // description therefore resolves the doubt, as the message promises.
      keyOf: ({ kind, currency, description }) => `${kind}:${currency}:${valueKey(description)}`,
      amountsOf: ({ amountMinor }) => [amountMinor],
      isSame: (a, b) => a.amountMinor === b.amountMinor,
    }),
    ({ row }) =>
      `“${row.description}” kalemi aynı tutarla iki kez girilmiş görünüyor. Öyleyse birini arşive alın, ayrıysa açıklamalarını ayırın.`,
  );

/**
 * The doubt stays with its item on the way into the calculator. Amounts are stored in minor units
 * and rates as text, so each takes its own conversion.
 */
export const kalemGirdileri = (items: readonly DdPositionItemRow[]): KalemGirdisi[] =>
  withDoubtfulItems(items).map((item) => ({
    doubt: item.doubt,
    id: item.id,
    tur: item.kind,
    aciklama: item.description,
    paraBirimi: item.currency,
    tutar: fromMinor(item.amountMinor),
    kur: readDecimal(item.rate),
    kurBirimi: item.rateUnit,
    degerlemeTarihi: item.valuationDate,
    kurKaynagi: item.rateSource,
    kaynakEtiketi: kaynakEtiketi(item.source, item.sourceNote),
  }));

/** "Belge ya da beyanname: 2025 yıllık beyannamesi" */
export const kaynakEtiketi = (source: string, note: string | null): string =>
  DD_ALAN_KAYNAGI_ADLARI[toSource(source)] + (note ? `: ${note}` : '');

export const limitKayitlari = (entries: readonly DdLimitEntryRow[]): LimitKaydi[] =>
  entries.map((entry) => {
    // Narrows the stored text columns to the types that the limit calculation expects.
    const { limitType, entryKind, source } = limitEntryValues(entry);
    return {
      id: entry.id,
      limitTuru: limitType,
      kayitTuru: entryKind,
      tutar: fromMinor(entry.amountMinor),
      tarih: entry.entryDate,
      kaynak: source,
      referans: entry.reference,
    };
  });

/**
 * The frozen calculation isn't needed to sum up usage, so rows read without that column are
 * accepted. The frozen amounts have columns of their own.
 */
type LightTransaction = Omit<DdTransactionRow, 'frozenJson'>;

/** What realised sales take from the limits, as it was frozen. */
export const limitKullanimlari = (transactions: readonly LightTransaction[]): LimitKullanimi[] =>
  transactions.flatMap(({ id, state, realizedAt, saleDate, usedSalesMinor, usedSupportMinor, ...sale }) =>
    realizedAt
      ? {
          id,
          durum: DD_LIMIT_TUKETEN_DURUMLAR.find((durum) => durum === state) ?? 'gerceklesti',
          tarih: realizedAt.slice(0, 'yyyy-mm-dd'.length),
          satisTarihi: saleDate,
          satisTl: minorToLira(usedSalesMinor),
          brutDestek: minorToLira(usedSupportMinor),
          etiket: `${sale.currency} ${formatNumberTR(fromMinor(sale.amountMinor), 2)} satış${sale.reference ? ` (${sale.reference})` : ''}`,
        }
      : [],
  );

/** The company's two limits on a day. */
export type LimitsOn = (day: string) => readonly LimitDurumu[];

/**
 * The company's two limits: what all its files confirmed and used, taken together. A sale is held against those of its
 * own day's period, as they stand today or, once it is over, at its end.
 */
export function limitOkuyucu(db: Db, companyId: string, today: string, parametreler: ParameterSet): LimitsOn {
  // Entries and sales are read once, when the reader is made. It doesn't see later changes, so
  // make a new one after a write.
  const kayitlar = limitKayitlari(listDdLimitEntriesOfCompany(db, companyId));
  const kullanimlar = limitKullanimlari(listDdTransactionsOfCompany(db, companyId));
  // Keyed by the last day of a period, so that all days of one period find the same entry.
  const known = new Map<string, readonly LimitDurumu[]>();
  return (day) => {
    const { baslangic, bitis } = limitDonemi(day, parametreler);
    // The dates are ISO text and sort as dates. For a period from 2025-01-01 to 2025-12-31, a
    // today of 2026-02-10 gives 2025-12-31, and a today of 2025-06-01 gives that day itself. If
    // the period is still ahead, the day asked for is used, because today lies outside it.
    const asOf = today > bitis ? bitis : today < baslangic ? day : today;
    const limits =
      known.get(bitis) ??
      DD_LIMIT_TURLERI.map((limitTuru) =>
        hesaplaLimitDurumu({ limitTuru, kayitlar, kullanimlar, asOf, parametreler }),
      );
    known.set(bitis, limits);
    return limits;
  };
}

/**
 * Only the columns that the support calculation reads. A sale needs no id, state or version to be
 * calculated.
 */
export type Sale = Pick<
  DdTransactionRow,
  | 'kind'
  | 'saleDate'
  | 'basisDate'
  | 'currency'
  | 'amountMinor'
  | 'rate'
  | 'rateUnit'
  | 'rateSource'
  | 'commissionRate'
  | 'deductionsJson'
  | 'principalBeneficiary'
  | 'supportBeneficiary'
>;

/**
 * Without a limit reader both remaining amounts are null, and the support is calculated with no
 * limit known.
 */
export function islemHesabi(
  sale: Sale,
  parametreler: ParameterSet,
  limitsOn: LimitsOn | null,
  formTarihi: string | null,
): DestekSonucu {
  // The limits are those of the sale's own day, not today's: a sale of last year must not draw on
  // this year's remainder.
  const limits = limitsOn?.(sale.saleDate);
  // Relies on the order of DD_LIMIT_TURLERI: the first type is taken as the sales limit, the
  // second as the support cap. Reordering that list would swap the two without a type error.
  const [satis, destek] = DD_LIMIT_TURLERI.map(
    (tur) => limits?.find(({ limitTuru }) => limitTuru === tur)?.kalan,
  );
  // One partly known remainder is enough to mark the result as partial. An unverified deduction is
  // passed on with its flag, and the calculator decides what it does with it. Stored minor units
  // and text rates are converted here, so hesaplaDestek works with decimals only.
  return hesaplaDestek(
    {
      tur: sale.kind,
      islemTarihi: sale.saleDate,
      paraBirimi: sale.currency,
      tutar: fromMinor(sale.amountMinor),
      kur: readDecimal(sale.rate),
      kurBirimi: sale.rateUnit,
      kurKaynagi: sale.rateSource,
      komisyonOrani: readDecimal(sale.commissionRate),
      kesintiler: parseDeductions(sale.deductionsJson).map(({ name, amountMinor, verified }) => ({
        ad: name,
        tutar: amountMinor ? fromMinor(amountMinor) : ZERO,
        dogrulandi: verified,
      })),
      anaparaLehtari: sale.principalBeneficiary,
      destekLehtari: sale.supportBeneficiary,
      kalanSatisLimiti: satis?.value ?? null,
      kalanDestekTavani: destek?.value ?? null,
      kalanKismi: satis?.status === 'kismi' || destek?.status === 'kismi',
      formTarihi,
      dayanakTarihi: sale.basisDate,
    },
    parametreler,
  );
}
