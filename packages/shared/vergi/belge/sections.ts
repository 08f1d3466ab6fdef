/*
 * Turns the calculation's tables and labelled figures into report sections. A column's type
 * decides how its cells are written, how wide the column is and how many decimals it shows. The
 * cell and decimal helpers are exported along with the two section builders.
 */
import { toMinor } from '../../money/minor.ts';
import type { KeyValueSection, ReportCell, ReportColumnType, TableSection } from '../../rapor/document.ts';
import { figureCell } from '../../rapor/figure-cell.ts';
import type { VergiSutunTuru, VergiTablosu } from '../hesap/result.ts';
import { percentPlaces } from '../hesap/texts.ts';
import type { VergiKalemiDto } from '../hesap/transfer.ts';

export const COLUMN_TYPE: Readonly<Record<VergiSutunTuru, ReportColumnType>> = {
  metin: 'metin',
  para: 'para',
  oran: 'yuzde',
  sayi: 'tamsayi',
  tarih: 'tarih',
};

/**
 * Five columns still stand upright; a sixth turns the page to landscape.
 */
const MOST_UPRIGHT_COLUMNS = 5;
const WIDE_COLUMNS = ['donem', 'kalem', 'aciklama'];

/** An amount or a rate that isn't there is missing, not empty. Money becomes kuruş. */
export function raporHucresi(cell: string | null | undefined, type: VergiSutunTuru) {
  if (cell === null || cell === undefined)
    return type === 'para' || type === 'oran' ? ({ value: null, status: 'eksik' } as const) : null;
  // "12.50" in a money column becomes "1250"; a rate, count, date or text passes through
  // unchanged.
  return type === 'para' ? toMinor(cell).toString() : cell;
}

/** As many decimals as the column's longest rate needs. */
export const oranBasamagi = ({ rows }: VergiTablosu, key: string): number =>
  rows.reduce((most, row) => Math.max(most, percentPlaces(row[key] ?? 0)), 0);

/**
 * Cells are picked by the columns, so a row's value under a key that has no column is left out.
 * Only text columns get a weight, and only rate columns get decimals, one number for the whole
 * column so that its rates line up.
 */
export const tabloBolumu = (table: VergiTablosu, source?: string): TableSection => ({
  type: 'table',
  heading: table.title,
  columns: table.columns.map(({ key, label, type }) => ({
    key,
    label,
    type: COLUMN_TYPE[type],
    ...(type === 'metin' && { weight: WIDE_COLUMNS.includes(key) ? 3 : 1 }),
    ...(type === 'oran' && { decimals: oranBasamagi(table, key) }),
  })),
  rows: table.rows.map((row) =>
    Object.fromEntries(
      table.columns.map(({ key, type }): [string, ReportCell] => [key, raporHucresi(row[key], type)]),
    ),
  ),
  ...(source && { source }),
  ...(table.columns.length > MOST_UPRIGHT_COLUMNS && { landscape: true }),
});

export const kalemBolumu = (heading: string, kalemler: readonly VergiKalemiDto[]): KeyValueSection => ({
  type: 'keyValue',
  heading,
  items: kalemler.map(({ label, figure }) => {
    const value = figureCell(figure, 'TRY');
    // Each rate here sets its own decimals, as the items share no column. A missing rate counts as
    // 0 for this purpose only; its value still comes from figureCell.
    if (figure.unit === 'yuzde')
      return { label, value, type: 'yuzde', decimals: percentPlaces(figure.value ?? 0) };
    return { label, value, type: figure.unit === 'adet' ? 'tamsayi' : 'para' };
  }),
});
