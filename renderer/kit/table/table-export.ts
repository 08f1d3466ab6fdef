import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';
import type { ReportColumnType } from '#shared/rapor/document.ts';
import { EXPORT_COMPANY_IDS_MAX } from '#shared/rapor/limits.ts';
import { DEFAULT_CURRENCY, EMPTY_VALUE } from '#shared/text/display.ts';
import { type FigureFormat, formatFigureValue, formatFromUnit } from '../figures/format-figure.ts';
import type { DataColumn, ExportCell, ExportScalar } from './columns.ts';

const ULID_PATTERN = /^[0-9A-HJKMNP-TV-Z]{26}$/;

export interface TableExportColumn {
  key: string;
  label: string;
  type: ReportColumnType;
  currency?: string;
  decimals?: number;
}

export interface TableExport {
  companyIds?: string[];
  columns: TableExportColumn[];
  rows: Record<string, ExportCell>[];
  totals?: Record<string, ExportCell>;
}

export const TABLE_EXPORT_FORMATS = ['pdf', 'xlsx', 'html'] as const;
export type TableExportFormat = (typeof TABLE_EXPORT_FORMATS)[number];

/** What the report window previews and saves. */
export interface TableReport extends TableExport {
  title: string;
  scope?: string;
  period?: string;
  runId?: string;
  source?: string;
  module?: ModuleId;
  permission?: Permission;
}

/** A value as the report document takes it; a decimal or a record needs the column's own `exportValue`. */
export function rawCell(value: unknown): ExportScalar {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  if (typeof value === 'bigint') return value.toString();
  if (typeof value === 'string' || typeof value === 'boolean') return value;
  return value instanceof Date ? value.toISOString() : null;
}

const companyIdOf = (row: unknown): unknown =>
  typeof row === 'object' && row !== null && 'companyId' in row ? row.companyId : undefined;

/** The companies that the exported rows belong to, each once. */
export function exportCompanyIds(
  rows: readonly unknown[],
  given: readonly string[] | undefined,
): string[] | undefined {
  const candidates = given ?? rows.map(companyIdOf);
  const ids = candidates.filter((id): id is string => typeof id === 'string' && ULID_PATTERN.test(id));
  return ids.length ? [...new Set(ids)].slice(0, EXPORT_COMPANY_IDS_MAX) : undefined;
}

/**
 * What a reader sees of a cell, without the words meant for screen readers and the symbols that only repeat a word.
 * Not all that screen readers skip is such a symbol: the marks of estimated and partial figures must stay.
 */
export function displayedText(cell: Element | undefined): string | null {
  const visible = cell?.cloneNode(true);
  if (!(visible instanceof Element)) return null;
  for (const hidden of visible.querySelectorAll('.sr-only, [data-ornament]')) hidden.remove();
  // A badge or a second line is set apart by the layout, not by a space.
  for (const part of visible.querySelectorAll('*')) {
    part.before(' ');
    part.after(' ');
  }
  const text = visible.textContent?.replace(/\s+/g, ' ').trim();
  return text && text !== EMPTY_VALUE ? text : null;
}

function inferType(values: readonly ExportCell[]): ReportColumnType {
  const known = values.filter((value) => value !== null);
  if (!known.length || !known.every((value) => typeof value === 'number')) return 'metin';
  return known.every(Number.isInteger) ? 'tamsayi' : 'sayi';
}

const columnLabel = <Row>({ header, id }: DataColumn<Row>): string =>
  typeof header === 'string' ? header : id;

const isEmptyCell = (cell: ExportCell | undefined) =>
  (typeof cell === 'object' && cell !== null ? cell.value : (cell ?? null)) === null;

/** The currency of each row's amount; none where a column tells it, or where all are in lira. */
function untoldCurrencies<Row>(
  { meta }: DataColumn<Row>,
  cells: readonly ExportCell[],
  { columns, rows }: Source<Row>,
): (string | null)[] {
  const currencies = rows.map((row, at) =>
    isEmptyCell(cells[at]) ? null : (meta?.currencyOf?.(row) ?? null),
  );
  const isTold = columns.some(
    (column) =>
      column.meta?.exportable !== false &&
      rows.every((row, at) => currencies[at] === null || column.accessorFn?.(row) === currencies[at]),
  );
  return isTold || currencies.every((currency) => currency === null || currency === DEFAULT_CURRENCY)
    ? []
    : currencies;
}

const FORMAT_TYPES: Readonly<Partial<Record<FigureFormat, ReportColumnType>>> = {
  percent: 'yuzde',
  days: 'gun',
  integer: 'tamsayi',
};

const textIn = (cell: ExportCell, format: FigureFormat, currency: string | undefined): ExportCell => {
  const value = typeof cell === 'object' && cell !== null ? cell.value : cell;
  const text = formatFigureValue(typeof value === 'boolean' ? null : value, format, currency);
  return typeof cell === 'object' && cell !== null ? { ...cell, value: text } : text;
};

/** Figures of one unit are numbers of its type; where the rows differ in their unit, each is a text with its own. */
function inTheirUnits<Row>(
  { meta }: DataColumn<Row>,
  cells: readonly ExportCell[],
  rows: readonly Row[],
): { cells: readonly ExportCell[]; type?: ReportColumnType | undefined } {
  const formats = rows.map((row, at) => {
    const unit = isEmptyCell(cells[at]) ? undefined : meta?.unitOf?.(row);
    return unit && formatFromUnit(unit);
  });
  const [format, other] = new Set(formats.filter((known) => known !== undefined));
  if (!other) return { cells, type: format && FORMAT_TYPES[format] };
  const texts = rows.map((row, at) => {
    const [cell = null, own] = [cells[at], formats[at]];
    return own ? textIn(cell, own, meta?.currencyOf?.(row) ?? undefined) : cell;
  });
  return { cells: texts, type: 'metin' };
}

interface Source<Row> {
  /** As shown: visible columns, sorted and filtered rows. */
  columns: readonly DataColumn<Row>[];
  rows: readonly Row[];
  /** Gives the texts of untyped columns; null when not every row is drawn. */
  container: Element | null;
  companyIds?: readonly string[];
}

/** A small document of what the user sees in a table; the records themselves never leave the window. */
export function buildTableExport<Row>(source: Source<Row>): TableExport {
  const { columns, rows, container, companyIds } = source;
  const drawn = container ? [...container.querySelectorAll('tbody tr[tabindex]')] : [];
  const readsTexts = drawn.length > 0 && drawn.length === rows.length;
  const exported: TableExportColumn[] = [];
  const cells = new Map<string, readonly ExportCell[]>();

  for (const [index, column] of columns.entries()) {
    const { exportable = true, exportType, exportValue, exportCurrency, exportDecimals } = column.meta ?? {};
    if (!exportable) continue;
    const typed = exportType !== undefined && exportType !== 'metin';
    const read = (row: Row, at: number): ExportCell => {
      if (exportValue) return exportValue(row) ?? null;
      if (typed || !readsTexts) return rawCell(column.accessorFn?.(row));
      return displayedText(drawn[at]?.children[index]);
    };
    const { cells: values, type } = inTheirUnits(column, rows.map(read), rows);
    cells.set(column.id, values);
    const currencies = type === 'metin' ? [] : untoldCurrencies(column, values, source);
    const [currency, ...others] = new Set(currencies.filter((known) => known !== null));
    const label = columnLabel(column);
    exported.push({
      key: column.id,
      label: currency && !others.length ? `${label} (${currency})` : label,
      type: type ?? exportType ?? (readsTexts ? 'metin' : inferType(values)),
      ...(exportCurrency !== undefined && { currency: exportCurrency }),
      ...(exportDecimals !== undefined && { decimals: exportDecimals }),
    });
    if (others.length) {
      const key = `${column.id} para birimi`;
      cells.set(key, currencies);
      exported.push({ key, label: `${label} para birimi`, type: 'metin' });
    }
  }

  const totals = columns.flatMap(({ id, meta }): [string, ExportCell][] =>
    meta?.exportTotal === undefined ? [] : [[id, meta.exportTotal]],
  );
  const ids = exportCompanyIds(rows, companyIds);
  return {
    ...(totals.length && { totals: Object.fromEntries(totals) }),
    ...(ids && { companyIds: ids }),
    columns: exported,
    rows: rows.map((_, at) =>
      Object.fromEntries([...cells].map(([key, values]) => [key, values[at] ?? null])),
    ),
  };
}
