// The totals that the server gives for a book table.
import { D, decimalText } from '../../money/decimal.ts';
import { numberOf, QUERY_IDS, type SqlRow, type SqlValue, type StepRows, textOf } from '../sql/task.ts';
import type { GelirGiderOkumaPlani, GelirGiderTabloPlani } from './plan.ts';
import type { BookSide } from './tables.ts';

interface Group {
  adet: number;
  /**
   * Whole kuruş in a bigint, so large sums stay exact.
   */
  netMinor: bigint;
}

/**
 * One month can appear in several groups, as records of different years and records without a date
 * are grouped apart.
 */
export interface MonthGroup extends Group {
  yil: number | null;
  ay: number | null;
  kdvMinor: bigint;
  toplamMinor: bigint;
  /**
   * Null when the table has no such column or no record of the group has an amount.
   */
  stopajMinor: bigint | null;
}

interface RateGroup extends Group {
  /** In percent. */
  oran: string | null;
  kdvMinor: bigint;
}

/** Counts of records in the whole table; none where the table lacks the column. */
export interface TableCounts {
  satir: number;
  /** The total is not net plus VAT. */
  tutarsiz: number;
  /** The VAT is not net times rate. */
  oranUyumsuz: number | null;
  negatif: number;
  aysiz: number;
  onayDolu: number | null;
  tipDolu: number | null;
}

export interface TabloOkumasi {
  /**
   * Groups of all the years in the table; the choice of the year comes later.
   */
  aylik: MonthGroup[];
  oranlar: RateGroup[];
  kodlar: (Group & { kod: string | null })[];
  kontrol: TableCounts;
}

export interface GelirGiderOkumasi extends Record<BookSide, TabloOkumasi | null> {
  plan: GelirGiderOkumaPlani;
  /** None without a journal table. */
  yevmiyeSatiri: number | null;
  /** The rows that each step returned, by its short name. */
  sorguSayilari: Record<string, number>;
}

/**
 * The names are spelled out as a type so that a mistyped step fails to compile, both where steps
 * are built and where results are read.
 */
type StepName = `${BookSide}_${'aylik' | 'kontrol' | 'oran' | 'kod'}` | 'yevmiye';

const STEP_PREFIX = `${QUERY_IDS.zirveGelirGider}:`;

export const stepId = (name: StepName): string => STEP_PREFIX + name;

/**
 * Takes the results apart by step id. The short names are cut by the prefix's length, so the ids
 * in the results must all begin with it.
 */
export const readingOf = (plan: GelirGiderOkumaPlani, results: StepRows): GelirGiderOkumasi => ({
  plan,
  gelir: okumaOf('gelir', plan.gelir, results),
  gider: okumaOf('gider', plan.gider, results),
  yevmiyeSatiri: numberOf(results[stepId('yevmiye')]?.[0]?.n),
  sorguSayilari: Object.fromEntries(
    Object.entries(results).map(([id, rows]) => [id.slice(STEP_PREFIX.length), rows.length]),
  ),
});

function okumaOf(side: BookSide, plan: GelirGiderTabloPlani | null, results: StepRows): TabloOkumasi | null {
  // Null means that the table wasn't planned; a planned table without rows gives empty lists and
  // zero counts instead.
  if (!plan) return null;
  // A step that wasn't run, such as the rate distribution without a rate column, reads as no rows.
  const rows = (name: StepName) => results[stepId(name)] ?? [];
  return {
    aylik: aylikSatirlari(rows(`${side}_aylik`)),
    oranlar: oranSatirlari(rows(`${side}_oran`)),
    kodlar: rows(`${side}_kod`).map((row) => ({ kod: textOf(row.kod), ...groupOf(row) })),
    kontrol: kontrolSatiri(rows(`${side}_kontrol`)[0]),
  };
}

/**
 * Null, an empty text and an absent field all mean no amount. BigInt throws on a text such as
 * "12.5", so the queries must send whole kuruş.
 */
const minorOf = (cell: SqlValue = null) => (cell === null || cell === '' ? null : BigInt(cell));

const groupOf = ({ n, net }: SqlRow): Group => ({ adet: numberOf(n) ?? 0, netMinor: minorOf(net) ?? 0n });

const aylikSatirlari = (rows: readonly SqlRow[]): MonthGroup[] =>
  rows.map((row) => ({
    yil: numberOf(row.yil),
    ay: numberOf(row.ay),
    ...groupOf(row),
    kdvMinor: minorOf(row.kdv) ?? 0n,
    toplamMinor: minorOf(row.toplam) ?? 0n,
    stopajMinor: minorOf(row.stopaj),
  }));

/**
 * Rows whose rates read as the same number are merged: two that both give 20, with 3 and 5
 * records, become one with 8. Records without a rate gather under the null key.
 */
function oranSatirlari(rows: readonly SqlRow[]): RateGroup[] {
  const rates = new Map<string | null, RateGroup>();
  for (const row of rows) {
    const written = numberOf(row.oran);
    const oran = written === null ? null : decimalText(D(written));
    const { adet, netMinor } = groupOf(row);
    const before = rates.get(oran) ?? { adet: 0, netMinor: 0n, kdvMinor: 0n };
    rates.set(oran, {
      oran,
      adet: before.adet + adet,
      netMinor: before.netMinor + netMinor,
      kdvMinor: before.kdvMinor + (minorOf(row.kdv) ?? 0n),
    });
  }
  // Sorted again because merging can change which rate has the most records.
  return [...rates.values()].sort((a, b) => b.adet - a.adet);
}

/**
 * The columns that every planned table has fall back to 0, the optional ones stay null so that a
 * check can tell "none found" from "no column". Without a row satir is 0, and checksOf sets the
 * table aside.
 */
const kontrolSatiri = (row: SqlRow = {}): TableCounts => ({
  satir: numberOf(row.n) ?? 0,
  tutarsiz: numberOf(row.tutarsiz) ?? 0,
  oranUyumsuz: numberOf(row.oran_uyumsuz),
  negatif: numberOf(row.negatif) ?? 0,
  aysiz: numberOf(row.aysiz) ?? 0,
  onayDolu: numberOf(row.onay),
  tipDolu: numberOf(row.tip),
});
