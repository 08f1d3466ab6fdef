/*
 * Computes corporate tax twice on the same year, book profit and legal values, once without and
 * once with a deduction, and turns the difference into a figure of tax saved. Data flows from
 * run() to savedTax(), which expects the pair that a single run() returned. The legal values come
 * from the parameter set passed in, and a result without them gives a missing figure instead of a
 * saving of zero.
 */
import { type Figure, figure, missing } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { lawDayOf } from '../../parametre/tax-year.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { kalemOf, type VergiSonuc } from '../../vergi/hesap/result.ts';
import { hesaplaKurumlarVergisi, type KurumlarGirdisi } from '../../vergi/kurumlar/kurumlar.ts';
import type { ParameterReading } from '../arge/parameters.ts';

export interface DeductionRunInput {
  /** The calendar year in which the fiscal year began. */
  year: number;
  corporateType?: NonNullable<KurumlarGirdisi['kurumTuru']>;
  bookProfitMinor?: number;
  deductionMinor?: number;
  set: ParameterSet;
}

/** The corporate tax without a deduction or exemption, and with it. */
export function run(
  { year, corporateType = 'genel', bookProfitMinor = 0, deductionMinor = 0, set }: DeductionRunInput,
  code: string,
): { normal: VergiSonuc; deducted: VergiSonuc } {
  const input: KurumlarGirdisi = {
    yil: year,
    degerGunu: lawDayOf(year),
    kurumTuru: corporateType,
    ticariBilancoKari: minorToDecimal(bookProfitMinor),
  };
  // The two calculations differ in this item alone, so the gap between their results is the effect
  // of the deduction. An omitted amount becomes an item of zero.
  const item = { kod: code, tutar: minorToDecimal(deductionMinor), not: 'Matrahtan indirim / istisna' };
  const law = { defter: set };
  return {
    normal: hesaplaKurumlarVergisi(input, law),
    deducted: hesaplaKurumlarVergisi({ ...input, asgariKalemleri: [item] }, law),
  };
}

/** What a deduction, made with these legal values, saves: less than its rate's worth where the minimum tax binds. */
export function savedTax(
  { normal, deducted }: ReturnType<typeof run>,
  readings: readonly ParameterReading[],
): Figure {
  const [before, after] = [normal, deducted].map((result) => kalemOf(result, 'odenecekKv'));
  // A tax of zero is still a Decimal object and passes; this branch is for a value that could not
  // be calculated.
  if (!before?.value || !after?.value)
    return missing(
      'Vergi etkisi hesaplanamadı: kurumlar vergisinin yasal değerleri Parametreler defterinde yok.',
      [],
      ['yasal parametre'],
      'para',
    );
  const binding = deducted.bilgiler.asgariKvBaglayici === true;
  // One unverified source is enough to make the saving an estimate: either tax result, or a
  // reading the deduction itself was based on.
  const unverified =
    normal.dogrulanmali || deducted.dogrulanmali || readings.some((reading) => reading.unverified);
  return figure(before.value.minus(after.value), [...before.sources, ...after.sources], {
    unit: 'para',
    status: unverified ? 'tahmini' : 'kesin',
    ...(binding && {
      note: 'Asgari kurumlar vergisi devreye girdiği için etki, indirim ile oranın çarpımından küçüktür.',
    }),
  });
}
