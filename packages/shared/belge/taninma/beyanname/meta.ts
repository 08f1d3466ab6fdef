import type { Decimal } from '../../../money/decimal.ts';
import type { TaxQuarter } from '../../../sirket/periods/fiscal-year.ts';

export interface ThinCapitalisation {
  ozSermaye: Decimal | null;
  ortakBorcEnYuksek: Decimal | null;
  faizGideri: Decimal | null;
  kurFarkiGideri: Decimal | null;
}

export interface ForeignCurrencyPositions {
  usdTl: Decimal | null;
  eurTl: Decimal | null;
  digerTl: Decimal | null;
}

/** What a corporate or provisional tax return says outside its statements; none is what it doesn't show. */
export interface BeyannameMeta {
  /** The return that the title names. */
  tur: 'kurumlar' | 'gecici' | null;
  /** The quarter (1 to 4) of a provisional return. */
  ceyrek: number | null;
  /** The month (1 to 12) in which that quarter ends, where the return names it. */
  sonAy?: number | null;
  /** The years of the return and of its columns, in ascending order. */
  years: number[];
  /** The year for which it is filed. */
  usedYear: number | null;
  ticariKar: Decimal | null;
  /** A positive amount. */
  ticariZarar: Decimal | null;
  /** The base of the year's tax. */
  matrahIndirimeEsas: Decimal | null;
  /** The part of it that is taxed at an investment's reduced rate. */
  indirimliMatrah?: Decimal | null;
  /** Non-deductible expenses: their total and the listed items. */
  kkeg: Decimal | null;
  kkegKalemleri: { ad: string; tutar: Decimal }[];
  gecmisYilZarariMahsup: Decimal | null;
  ortuluSermaye: ThinCapitalisation | null;
  yabanciPara: ForeignCurrencyPositions | null;
  /** In dotted form: "62.01.01". */
  faaliyetKodu: string | null;
}

/** The declared commercial result: a profit is positive, a loss negative. */
export const beyannameTicariSonuc = ({ ticariKar, ticariZarar }: BeyannameMeta): Decimal | null =>
  ticariKar ?? ticariZarar?.negated() ?? null;

export interface DeclarationSlot {
  kind: 'kurumlar' | 'gecici';
  /** "2025" or "2025-Q2" */
  periodLabel: string;
}

const [MONTHS_OF_YEAR, MONTHS_OF_QUARTER] = [12, 3];

/** The last month of a quarter may be printed on another line than the months before it. */
const holdsMonth = ({ endDate }: TaxQuarter, month: number) =>
  (Number(endDate.slice(5, 7)) - month + MONTHS_OF_YEAR) % MONTHS_OF_YEAR < MONTHS_OF_QUARTER;

/** The one of a fiscal year's quarters with which a provisional return ends. */
export const declaredQuarter = (
  { ceyrek, sonAy }: Pick<BeyannameMeta, 'ceyrek' | 'sonAy'>,
  quarters: readonly TaxQuarter[],
): TaxQuarter | undefined =>
  quarters.find((quarter) => (sonAy ? holdsMonth(quarter, sonAy) : quarter.number === ceyrek));

/**
 * The place of the return among a company's declarations; none when its title or a provisional return's quarter
 * could not be read, because a wrong record would count as a filed return.
 */
export function declarationSlot(
  { tur, ceyrek, sonAy }: BeyannameMeta,
  fiscalYear: number,
  quarters: readonly TaxQuarter[],
): DeclarationSlot | null {
  if (tur === 'kurumlar') return { kind: tur, periodLabel: String(fiscalYear) };
  const quarter = declaredQuarter({ ceyrek, sonAy }, quarters);
  return tur === 'gecici' && quarter ? { kind: tur, periodLabel: quarter.label } : null;
}
