/*
 * Turns formal statement rows into table sections of the report document. Rows first pass through
 * visibleRows with the reader's options. An item block then supplies the columns and a function
 * that makes cells for the same keys. The balance sheet uses one block as a list or two side by
 * side in T form, while the other statements use a single upright block.
 */
import type {
  FormalRowDto,
  FormalStatementsView,
  FormalTableDto,
} from '../../../contracts/analiz/analiz-resmi.ts';
import type { ReportColumn, TableSection } from '../../../rapor/document.ts';
import { visibleRows } from '../formal/visible-rows.ts';
import { amountCell, BLANK, labelCell } from './cells.ts';
import { columnLabels } from './column-labels.ts';
import type { StatementOptions } from './options.ts';

const SOURCE_NOTE = 'Tutarlar analiz edilen mizandan alınmıştır; parantez içindekiler indirim kalemleridir.';

const ITEM_COLUMN = { label: 'Kalem', weight: 4 };
const SIDE_WEIGHT = 4.5;

/** An item column with its amounts; the T form sets two of these side by side. */
function itemBlock(
  key: string,
  item: Pick<ReportColumn, 'label' | 'weight'>,
  currentLabel: string,
  previousLabel: string | null,
) {
  // Drives both the columns and the cells, so their keys can't drift apart. Key "aktif" gives
  // "aktifCari" and "aktifOnceki"; a null previousLabel drops the second from both.
  const periods = [
    { key: `${key}Cari`, label: currentLabel, side: 'current' as const },
    ...(previousLabel === null
      ? []
      : [{ key: `${key}Onceki`, label: previousLabel, side: 'previous' as const }]),
  ];
  const columns: ReportColumn[] = [
    { key, ...item },
    ...periods.map(({ key, label }) => ({ key, label, type: 'para' as const })),
  ];
  // Without a row it still fills each key with BLANK, which lets the shorter side of a T form run
  // out before the longer one.
  const cells = (row: FormalRowDto | undefined): TableSection['rows'][number] => ({
    [key]: row ? labelCell(row) : BLANK,
    ...Object.fromEntries(periods.map(({ key, side }) => [key, row ? amountCell(row, row[side]) : BLANK])),
  });
  return { columns, cells };
}

const isTotal = ({ kind }: FormalRowDto) => kind === 'toplam';

export function buildBalanceTable(
  view: FormalStatementsView,
  options: StatementOptions,
  hasComparison: boolean,
): TableSection {
  const { title, basis } = view.bilanco;
  const { currentLabel, previousLabel = 'Önceki dönem' } = columnLabels(view);
  // A null here, not an empty label, is what removes the previous period's column in itemBlock.
  const labels = [currentLabel, hasComparison ? previousLabel : null] as const;
  const aktif = visibleRows(view.bilanco.aktif, options);
  const pasif = visibleRows(view.bilanco.pasif, options);
  const table = { type: 'table', sheetName: 'Bilanço', source: `${basis} ${SOURCE_NOTE}` } as const;

  // The list keeps the total rows in place, assets first, and stays upright whatever
  // options.landscape says.
  if (options.balanceView === 'liste') {
    const { columns, cells } = itemBlock('kalem', ITEM_COLUMN, ...labels);
    const rows = [...aktif, ...pasif].map(cells);
    return { ...table, heading: `${title} (liste)`, columns, rows, landscape: false };
  }

  const left = itemBlock('aktif', { label: 'Aktif (Varlıklar)', weight: SIDE_WEIGHT }, ...labels);
  const right = itemBlock('pasif', { label: 'Pasif (Kaynaklar)', weight: SIDE_WEIGHT }, ...labels);
  // Totals leave the body and return as the table's totals, so both stand at the foot even when
  // the sides differ in length. With 12 asset rows and 9 liability rows, the body has 12 rows and
  // the last three are blank on the right. The two blocks need different keys, or the right side
  // would overwrite the left when the cells are merged.
  const assets = aktif.filter((row) => !isTotal(row));
  const liabilities = pasif.filter((row) => !isTotal(row));
  return {
    ...table,
    heading: `${title} (T biçimi)`,
    columns: [...left.columns, ...right.columns],
    rows: Array.from({ length: Math.max(assets.length, liabilities.length) }, (_, at) => ({
      ...left.cells(assets[at]),
      ...right.cells(liabilities[at]),
    })),
    totals: { ...left.cells(aktif.find(isTotal)), ...right.cells(pasif.find(isTotal)) },
    landscape: options.landscape,
  };
}

export function formalTable(
  { title, basis, rows }: FormalTableDto,
  options: StatementOptions,
  currentLabel: string,
  previousLabel: string | null,
  sheetName: string,
): TableSection {
  const { columns, cells } = itemBlock('kalem', ITEM_COLUMN, currentLabel, previousLabel);
  return {
    type: 'table',
    heading: title,
    sheetName,
    columns,
    rows: visibleRows(rows, options).map(cells),
    source: `${basis} ${SOURCE_NOTE}`,
    landscape: false,
  };
}
