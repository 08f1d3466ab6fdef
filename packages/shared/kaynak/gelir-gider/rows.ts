// The figures of the summary, each with the groups of records that it comes from.
import { combineDiff } from '../../money/combine.ts';
import { D, type Decimal } from '../../money/decimal.ts';
import { type Figure, type FigureUnit, figure, missing, partial } from '../../money/figure.ts';
import { decimalToMinor, fromMinor, sumMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { MONTH_NAMES } from '../../text/dates.ts';
import { formatInteger } from '../../text/display.ts';
import type { MonthGroup } from './reading.ts';
import type { GelirGiderOzeti, GelirGiderSatiri } from './schema.ts';
import { type BookSide, SIDE_NAMES } from './tables.ts';
import { recordsOf, type YearTable, yearsInto } from './year.ts';

export const GELIR_GIDER_AY_ETIKETLERI: readonly string[] = MONTH_NAMES;

/**
 * Months count from 1 and the list from 0.
 */
const monthLabel = (ay: number) => GELIR_GIDER_AY_ETIKETLERI[ay - 1] ?? `${ay}. ay`;

const tableName = (side: BookSide) => `${side} tablosu`;

/**
 * Builds the reference that a figure cites: the key tells one group of a table from another, so
 * "2025-3" and "oran:20" stay distinct. The amount is tested against undefined, so a group that
 * nets to 0 still shows it.
 */
function sourceOf(side: BookSide, key: string, label: string, adet: number, amountMinor?: bigint): SourceRef {
  const table = tableName(side);
  return src('kayit', `zirve:${table}:${key}`, `Zirve ${table} · ${label} · ${formatInteger(adet)} satır`, {
    table,
    ...(amountMinor !== undefined && { amount: fromMinor(amountMinor) }),
  });
}

/** One for each month, whether its records bear a date or not. */
const monthSources = ({ side, year }: YearTable, groups: readonly MonthGroup[]) =>
  [...Map.groupBy(groups, ({ ay }) => ay)].map(([ay, ofMonth]) => {
    const month = ay === null ? 'ay belirsiz' : monthLabel(ay);
    // The calendar year of the month, not just the year in which the fiscal year begins: with
    // begins at 2025 and an offset of 1, March is labelled 2026.
    const yil = year.begins + yearsInto(year, ay);
    const net = sumMinor(ofMonth.map(({ netMinor }) => netMinor));
    return sourceOf(side, `${yil}-${ay ?? 'aysiz'}`, `${month} ${yil}`, recordsOf(ofMonth), net);
  });

/**
 * A table that wasn't read gives missing figures that say why, not zeros, which would pass for a
 * year without income or expense.
 */
const notRead = (side: BookSide, unit: FigureUnit) =>
  missing(`${SIDE_NAMES[side]} tablosu bu kaynakta okunamadı.`, [], [tableName(side)], unit);

/** A total of a table whose groups were not all read is no exact figure. */
const totalOf = (
  { side, unread }: YearTable,
  value: Decimal,
  sources: readonly SourceRef[],
  unit: FigureUnit,
) =>
  unread
    ? partial(value, sources, [`${tableName(side)}nun ${unread} kaydı`], unit)
    : figure(value, sources, { unit });

/**
 * Adds up one side for a month, or for the whole year when ay is null. In the year's case the
 * groups without a month are kept; in a month's case the comparison leaves them out.
 */
function topla(tables: readonly YearTable[], side: BookSide, ay: number | null) {
  const table = tables.find((one) => one.side === side);
  if (!table) {
    // One missing figure serves the three amounts; the count needs its own because its unit
    // differs.
    const amount = notRead(side, 'para');
    return { adet: notRead(side, 'adet'), net: amount, kdv: amount, toplam: amount };
  }
  const groups = table.groups.filter((group) => ay === null || group.ay === ay);
  // The four figures share this list, whose amounts are the net ones.
  const sources = monthSources(table, groups);
  // Adds in whole kuruş and converts once at the end, so no rounding enters the sum.
  const sum = (field: 'netMinor' | 'kdvMinor' | 'toplamMinor') =>
    totalOf(table, fromMinor(sumMinor(groups.map((group) => group[field]))), sources, 'para');
  return {
    adet: totalOf(table, D(recordsOf(groups)), sources, 'adet'),
    net: sum('netMinor'),
    kdv: sum('kdvMinor'),
    toplam: sum('toplamMinor'),
  };
}

/**
 * Needs both sides: an income of 1000 beside an unread expense table gives a missing figure, not a
 * result of 1000. A side that totals zero still has a value and is subtracted as usual.
 */
const fark = (name: string, gelir: Figure, gider: Figure): Figure =>
  gelir.value && gider.value
    ? combineDiff(gelir, gider, 'para')
    : missing(
        `${name} hesaplanamadı: gelir ve gider tablolarının ikisi de okunabilmelidir.`,
        [],
        ['gelir ve gider tabloları'],
        'para',
      );

/** A month's row; without a month the year's, which also takes the records that have no month. */
export function satirOlustur(tables: readonly YearTable[], yil: number, ay: number | null): GelirGiderSatiri {
  // The year is summed from the groups themselves, not from the month rows: with 90 in the twelve
  // months and 10 without a month, the year shows 100.
  const gelir = topla(tables, 'gelir', ay);
  const gider = topla(tables, 'gider', ay);
  return {
    ay,
    etiket: ay === null ? `${yil} yılı toplamı` : monthLabel(ay),
    gelirAdet: gelir.adet,
    gelirNet: gelir.net,
    gelirKdv: gelir.kdv,
    gelirToplam: gelir.toplam,
    giderAdet: gider.adet,
    giderNet: gider.net,
    giderKdv: gider.kdv,
    giderToplam: gider.toplam,
    netSonuc: fark('Net sonuç (gelir − gider)', gelir.net, gider.net),
    kdvFarki: fark('KDV farkı (hesaplanan − indirilecek)', gelir.kdv, gider.kdv),
  };
}

/**
 * The withholding of the whole year for one side, including groups without a month.
 */
export function stopajOf(tables: readonly YearTable[], side: BookSide): Figure {
  const table = tables.find((one) => one.side === side);
  if (!table) return notRead(side, 'para');
  const amounts = table.groups.map(({ stopajMinor }) => stopajMinor);
  // One group with an amount is enough for a total, and an amount of 0 counts as one because the
  // test is against null.
  if (amounts.some((amount) => amount !== null))
    return totalOf(table, fromMinor(sumMinor(amounts)), monthSources(table, table.groups), 'para');
  const note = `${SIDE_NAMES[side]} tablosunda stopaj sütunu bulunamadığı için stopaj toplanamadı.`;
  return missing(note, [], ['stopaj sütunu'], 'para');
}

const money = (minor: bigint, source: SourceRef) => figure(fromMinor(minor), [source], { unit: 'para' });
/**
 * Takes a plain number of records, while money takes kuruş and converts them.
 */
const count = (adet: number, source: SourceRef) => figure(adet, [source], { unit: 'adet' });

/**
 * The distribution comes from the whole table, records outside the year included, so its rows need
 * not add up to the year's totals.
 */
export const rateRows = ({ side, oranlar }: YearTable): GelirGiderOzeti['oranlar'] =>
  oranlar.map(({ oran, adet, netMinor, kdvMinor }) => {
    // Records without a rate get the key "oran:bos", so their source keeps an id of its own.
    const source = sourceOf(side, `oran:${oran ?? 'bos'}`, `KDV oranı ${oran ?? 'boş'}`, adet);
    return {
      tur: side,
      oran,
      adet: count(adet, source),
      net: money(netMinor, source),
      kdv: money(kdvMinor, source),
    };
  });

/**
 * Built like the rate rows, from the whole table too, but without VAT, which the code query
 * doesn't sum.
 */
export const codeRows = ({ side, kodlar }: YearTable): GelirGiderOzeti['kodlar'] =>
  kodlar.map(({ kod, adet, netMinor }) => {
    const source = sourceOf(side, `kod:${kod ?? 'bos'}`, `kod ${kod ?? 'boş'}`, adet);
    return { tur: side, kod, adet: count(adet, source), net: money(netMinor, source) };
  });

/**
 * A figure without a value stays null, so a stored row keeps "not known" apart from zero.
 */
const minorOf = ({ value }: Figure) => value && decimalToMinor(value);

/** A row as it is stored; the year's is month 0. */
export const satirOf = (satir: GelirGiderSatiri) => ({
  ay: satir.ay ?? 0,
  gelirMinor: minorOf(satir.gelirNet),
  giderMinor: minorOf(satir.giderNet),
  gelirKdvMinor: minorOf(satir.gelirKdv),
  giderKdvMinor: minorOf(satir.giderKdv),
  gelirToplamMinor: minorOf(satir.gelirToplam),
  giderToplamMinor: minorOf(satir.giderToplam),
  gelirSatir: satir.gelirAdet.value?.toNumber() ?? null,
  giderSatir: satir.giderAdet.value?.toNumber() ?? null,
  gelirDurumu: satir.gelirNet.status,
  giderDurumu: satir.giderNet.status,
});
