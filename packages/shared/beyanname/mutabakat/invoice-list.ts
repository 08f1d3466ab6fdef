import { ZvError } from '../../errors/zv-error.ts';
import { sumMinor } from '../../money/minor.ts';

/** What a list holds. Only purchases are compared with the suppliers' side of the ledger. */
export const MUTABAKAT_DOSYA_TURLERI = ['efatura_satis', 'efatura_alis', 'earsiv_satis'] as const;
export type MutabakatDosyaTuru = (typeof MUTABAKAT_DOSYA_TURLERI)[number];

export const MUTABAKAT_DOSYA_TURU_ADLARI: Readonly<Record<MutabakatDosyaTuru, string>> = {
  efatura_satis: 'Satış: giden e-Faturalar',
  efatura_alis: 'Alış: gelen e-Fatura ve e-Arşiv',
  earsiv_satis: 'Satış: e-Arşiv faturaları',
};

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
}

export interface ListTotals {
  periodStart: string | null;
  periodEnd: string | null;
  /** None when any row lacks it: a part of the sum would pass for the whole. */
  baseMinor: number | null;
  vatMinor: number | null;
  totalMinor: number;
}

function sumOf(amounts: readonly (number | null)[]): number {
  const sum = Number(sumMinor(amounts));
  if (Number.isSafeInteger(sum)) return sum;
  // Long numbers of another column, such as the invoices' own, were taken for amounts.
  throw new ZvError('DOGRULAMA', 'Tutarların toplamı çok büyük. Tutar sütunlarının eşlemesini kontrol edin.');
}

const wholeSumOf = (amounts: readonly (number | null)[]) => (amounts.includes(null) ? null : sumOf(amounts));

export const baseOf = (rows: readonly FaturaSatiri[]): number | null =>
  wholeSumOf(rows.map(({ matrahMinor }) => matrahMinor));

const TOLERATED_MINOR = 100;

/** What isn't paid of base and VAT was withheld: a seller books only the rest, a buyer deducts all of it. */
function bookedVat({ matrahMinor, kdvMinor, toplamMinor }: FaturaSatiri, isSales: boolean): number | null {
  if (kdvMinor === null) return null;
  const vat = Math.abs(kdvMinor);
  const unpaid = Math.abs(matrahMinor ?? 0) + vat - Math.abs(toplamMinor);
  return isSales && matrahMinor !== null && unpaid > TOLERATED_MINOR && unpaid <= vat ? vat - unpaid : vat;
}

/**
 * What the accounts of sales and VAT hold of a list. Whoever returns goods issues the invoice: its VAT stands with that
 * of the issuer's other invoices, but its base is no sale.
 */
export const bookedOf = (rows: readonly FaturaSatiri[], isSales: boolean) => ({
  baseMinor: baseOf(rows.filter(({ iade }) => !iade)),
  vatMinor: wholeSumOf(rows.map((row) => bookedVat(row, isSales))),
});

export function totalsOf(rows: readonly FaturaSatiri[]): ListTotals {
  const dates = [...new Set(rows.map(({ tarih }) => tarih))].sort();
  return {
    periodStart: dates[0] ?? null,
    periodEnd: dates.at(-1) ?? null,
    baseMinor: baseOf(rows),
    vatMinor: wholeSumOf(rows.map(({ kdvMinor }) => kdvMinor)),
    totalMinor: sumOf(rows.map(({ toplamMinor }) => toplamMinor)),
  };
}
