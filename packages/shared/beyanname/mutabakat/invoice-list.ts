import { ZvError } from '../../errors/zv-error.ts';
import { TOLERATED_MINOR } from '../../sheets/list-total.ts';
import { foldChars } from '../../text/folding.ts';

/** What a list holds. Only purchases are compared with the suppliers' side of the ledger. */
export const MUTABAKAT_DOSYA_TURLERI = ['efatura_satis', 'efatura_alis', 'earsiv_satis'] as const;
export type MutabakatDosyaTuru = (typeof MUTABAKAT_DOSYA_TURLERI)[number];

export const MUTABAKAT_DOSYA_TURU_ADLARI: Readonly<Record<MutabakatDosyaTuru, string>> = {
  efatura_satis: 'Satış: giden e-Faturalar',
  efatura_alis: 'Alış: gelen e-Fatura ve e-Arşiv',
  earsiv_satis: 'Satış: e-Arşiv faturaları',
};

/** Sales of which an invoice's amounts and date don't tell all. */
export type SatisTuru = 'ihracKayitli' | 'ihracat';

/** One invoice of a list, in lira. Stored lists hold their rows in this form. */
export interface FaturaSatiri {
  /** As its source counts, from 1. */
  rowNo: number;
  belgeNo: string | null;
  ettn: string | null;
  tarih: string;
  karsiVkn: string | null;
  karsiUnvan: string | null;
  matrahMinor: number | null;
  kdvMinor: number | null;
  toplamMinor: number;
  /** The amounts of a return are negative. */
  iade: boolean;
  /** Of exports and other exempt sales: a VAT return shows them beside its base. Not told by an earlier build. */
  matrahDisi?: boolean | null;
  /** As its type and profile say. Not told by an earlier build. */
  satisTuru?: SatisTuru | null;
}

interface InvoiceMarks {
  type: string | null;
  profile: string | null;
  vatMinor: number | null | undefined;
  /** Whether its amounts were in another currency. */
  isForeign: boolean;
  /** Whether its exemption is that of exported goods, as to a free zone, or its customer the customs ministry. */
  isOfExports?: boolean;
}

/**
 * What an invoice's type and profile say, but its amounts and its date don't. VAT is reckoned on what an exporter buys,
 * but nobody is charged it: the seller declares it, the buyer deducts none of it (KDVK md. 11/1-c). Exported goods are
 * sold on the day on which they leave the country, at that day's rate (KDVK md. 12/1-b and 26): the ledger tells it.
 */
export function faturaTuruOf({
  type,
  profile,
  vatMinor,
  isForeign,
  isOfExports = false,
}: InvoiceMarks): Required<Pick<FaturaSatiri, 'matrahDisi' | 'satisTuru'>> {
  const named = foldChars(`${type ?? ''} ${profile ?? ''}`);
  const isDeferred = /kayitli/.test(named);
  const isExport = /ihracat/.test(named) || (vatMinor === 0 && (isOfExports || (!profile && isForeign)));
  return {
    matrahDisi: vatMinor === 0 && !isDeferred,
    satisTuru: isDeferred ? 'ihracKayitli' : isExport ? 'ihracat' : null,
  };
}

/** Of an invoice that the company received. */
export const odenenKdv = (vatMinor: number | null, satisTuru: SatisTuru | null | undefined): number | null =>
  satisTuru === 'ihracKayitli' && vatMinor !== null ? 0 : vatMinor;

export interface ListTotals {
  periodStart: string | null;
  periodEnd: string | null;
  /** None when any row lacks it: a part of the sum would pass for the whole. */
  baseMinor: number | null;
  vatMinor: number | null;
  totalMinor: number;
}

/** None when any row lacks it. */
function sumOf<Amount extends number | null>(
  rows: readonly FaturaSatiri[],
  amountOf: (row: FaturaSatiri) => Amount,
): number | Extract<Amount, null> {
  let sum = 0;
  for (const row of rows) {
    const amount = amountOf(row);
    if (amount === null) return amount as Extract<Amount, null>;
    sum += amount;
    // Long numbers of another column, such as the invoices' own, were taken for amounts.
    if (!Number.isSafeInteger(sum))
      throw new ZvError(
        'DOGRULAMA',
        'Tutarların toplamı çok büyük. Tutar sütunlarının eşlemesini kontrol edin.',
      );
  }
  return sum;
}

const baseOf = (rows: readonly FaturaSatiri[]): number | null =>
  sumOf(rows, ({ matrahMinor }) => matrahMinor);

/** Invoices, lists and returns are each rounded by themselves. */
export { TOLERATED_MINOR };

/** What isn't paid of base and VAT was withheld. */
export function withheldVat({
  matrahMinor,
  kdvMinor,
  toplamMinor,
}: Pick<FaturaSatiri, 'matrahMinor' | 'kdvMinor' | 'toplamMinor'>): number {
  if (matrahMinor === null || kdvMinor === null) return 0;
  const vat = Math.abs(kdvMinor);
  const unpaid = Math.abs(matrahMinor) + vat - Math.abs(toplamMinor);
  return unpaid > TOLERATED_MINOR && unpaid <= vat ? unpaid : 0;
}

/**
 * A seller books only what wasn't withheld, a buyer deducts all of it. Of returned goods both correct only the rest (KDV
 * Genel Uygulama Tebliği I/C-2.1.4.1).
 */
function bookedVat(row: FaturaSatiri, isSales: boolean): number | null {
  const { kdvMinor, iade, satisTuru } = row;
  if (kdvMinor === null || satisTuru === 'ihracKayitli') return odenenKdv(kdvMinor, satisTuru);
  return Math.abs(kdvMinor) - (isSales || iade ? withheldVat(row) : 0);
}

/**
 * What an account holds of an invoice: accounts of VAT its VAT, those of income, goods and costs its base, all others what
 * is to be paid. A list that lacks one of them is compared with the whole amount.
 */
export function amountOnAccount(accountPrefix: string, isSales: boolean): (row: FaturaSatiri) => number {
  if (/^[13]9[012]/.test(accountPrefix)) return (row) => bookedVat(row, isSales) ?? row.toplamMinor;
  if (/^(15|2[56]|6|7)/.test(accountPrefix))
    return ({ iade, matrahMinor, toplamMinor }) => (iade ? null : matrahMinor) ?? toplamMinor;
  return ({ toplamMinor }) => toplamMinor;
}

/** VAT that nobody is charged: some sellers book it with the other VAT, some on 392, some not at all. */
const deferredVat = (row: FaturaSatiri, isSales: boolean): number =>
  isSales && !row.iade && bookedVat(row, isSales) === 0 ? Math.abs(row.kdvMinor ?? 0) : 0;

/**
 * What the accounts of sales and VAT hold of a list. Whoever returns goods issues the invoice: its VAT stands with that
 * of the issuer's other invoices, but its base is no sale.
 */
export const bookedOf = (rows: readonly FaturaSatiri[], isSales: boolean) => ({
  baseMinor: sumOf(rows, ({ iade, matrahMinor }) => (iade ? 0 : matrahMinor)),
  vatMinor: sumOf(rows, (row) => bookedVat(row, isSales)),
  /** What the VAT account may hold beside it. */
  deferredMinor: sumOf(rows, (row) => deferredVat(row, isSales)),
});

export function totalsOf(rows: readonly FaturaSatiri[]): ListTotals {
  let [first, last]: (string | null)[] = [null, null];
  for (const { tarih } of rows) {
    if (!first || tarih < first) first = tarih;
    if (!last || tarih > last) last = tarih;
  }
  return {
    periodStart: first ?? null,
    periodEnd: last ?? null,
    baseMinor: baseOf(rows),
    vatMinor: sumOf(rows, ({ kdvMinor }) => kdvMinor),
    totalMinor: sumOf(rows, ({ toplamMinor }) => toplamMinor),
  };
}
