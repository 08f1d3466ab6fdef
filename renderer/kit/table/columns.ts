import type { ReactNode } from 'react';
import type { SortValue } from '#shared/data/list-order.ts';
import type { FigureStatus, FigureUnit } from '#shared/money/figure.ts';
import type { ReportColumnType } from '#shared/rapor/document.ts';

/** What a column knows of a row: sorted by, shown when there is no cell of its own, and exported. */
export type ColumnValue = SortValue;

export type ExportScalar = string | number | boolean | null;
/** A plain value, or one that tells how sure it is. */
export type ExportCell =
  | ExportScalar
  | { value: ExportScalar; status: FigureStatus; note?: string; notCalculable?: true; currency?: string };

export interface ColumnMeta<Row> {
  /** Figures stand at the right. */
  align?: 'left' | 'right' | 'end';
  /** Otherwise a cell keeps to one line. */
  wrap?: boolean;
  /** Any length; what is longer ends in an ellipsis. */
  maxWidth?: number | string;
  exportable?: boolean;
  /** The user can't put the column away. */
  alwaysShown?: boolean;
  /** In a narrow window it makes room for the others. Unless set, the plain texts after the third column do. */
  givesWay?: boolean;
  /** Its own cell shows no more than its text, so it gives way like a column without one. */
  plainText?: boolean;
  exportType?: ReportColumnType;
  exportValue?(row: Row): ExportCell | undefined;
  exportCurrency?: string;
  /** Of an amount that is exported as a plain number: in what it is. The export says so where no column of it does. */
  currencyOf?(row: Row): string | null;
  exportDecimals?: number;
  /** The value of the column's footer. */
  exportTotal?: ExportCell;
  /** What a row's figure counts: it is exported as it is shown, also where the rows differ in that. */
  unitOf?(row: Row): FigureUnit | undefined;
}

export interface DataColumn<Row> {
  /** Each once in a table; the export names its columns by it. */
  id: string;
  header: ReactNode;
  accessorFn?(row: Row): ColumnValue;
  cell?(row: Row): ReactNode;
  /** Stands below the column: its total. */
  footer?: ReactNode;
  /** A column with a value can be sorted unless this is false. */
  enableSorting?: boolean;
  meta?: ColumnMeta<Row>;
}

/** A column as the room of its table lets it be drawn. */
export interface DrawnColumn<Row> extends DataColumn<Row> {
  tight?: boolean;
  /** Out of sight, but still exported. */
  folded?: boolean;
}

export const CELL_MAX_WIDTH = '28rem';
export const TIGHT_CELL_MAX_WIDTH = '11rem';

export const roomClass = ({ tight, folded }: { tight?: boolean; folded?: boolean }): string =>
  folded ? 'hidden' : tight ? 'px-2' : 'px-3';

export const isRightAligned = ({ meta }: { meta?: { align?: string } }): boolean =>
  meta?.align === 'right' || meta?.align === 'end';

export const isSortable = <Row>({ accessorFn, enableSorting = true }: DataColumn<Row>): boolean =>
  enableSorting && accessorFn !== undefined;
