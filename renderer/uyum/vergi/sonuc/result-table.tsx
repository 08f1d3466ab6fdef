/*
 * Turns a table of a tax result into a data table with typed columns. Each raw value takes three
 * ways: parsed or plain as the column's value, formatted for the screen, and converted for
 * exports. All three follow the column's `type`, so a new type must be considered in `cellOf` and
 * in the `numeric` test alike.
 */
import { MissingChip } from '#kit/figures/missing-chip.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { formatDateTR } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatInteger, readDecimal } from '#shared/text/display.ts';
import { COLUMN_TYPE, oranBasamagi, raporHucresi } from '#shared/vergi/belge/sections.ts';
import type { VergiSutunTuru, VergiTablosu } from '#shared/vergi/hesap/result.ts';
import { yuzdeMetni } from '#shared/vergi/hesap/texts.ts';
import type { VergiAraci } from '#shared/vergi/tools.ts';

/** What a result is of; exports say so. */
export interface ResultScope {
  arac: VergiAraci;
  /**
   * Null when the calculation belongs to no company; exports then get an empty list of company
   * ids.
   */
  companyId: string | null;
  exportScope: string;
}

interface Row {
  /**
   * The position in the result's table. It serves as the row id, since the cells needn't hold
   * anything unique.
   */
  place: number;
  cells: VergiTablosu['rows'][number];
}

/**
 * Text comes first because a gap in it is merely empty, while a missing figure or date is marked
 * as missing. What passes all the checks is taken for a date.
 */
function cellOf(value: string | null | undefined, type: VergiSutunTuru) {
  if (type === 'metin') return value ?? EMPTY_VALUE;
  if (value === null || value === undefined) return <MissingChip />;
  if (type === 'para') return <MoneyCell amount={value} />;
  if (type === 'oran') return yuzdeMetni(value);
  return type === 'sayi' ? formatInteger(value) : formatDateTR(value);
}

export function ResultTable({ table, scope }: { table: VergiTablosu; scope: ResultScope }) {
  if (!table.rows.length) return null;
  const columns = table.columns.map(({ key, label, type }): DataColumn<Row> => {
    const numeric = type !== 'metin' && type !== 'tarih';
    return {
      id: key,
      header: label,
      // Numeric columns give a parsed value, because as text "100" would sort before "20".
      accessorFn: ({ cells }) => (numeric ? readDecimal(cells[key]) : cells[key]),
      cell: ({ cells }) => cellOf(cells[key], type),
      meta: {
        align: numeric ? 'right' : 'left',
        wrap: type === 'metin',
        givesWay: false,
        exportType: COLUMN_TYPE[type],
        exportValue: ({ cells }) => raporHucresi(cells[key], type),
        ...(type === 'oran' && { exportDecimals: oranBasamagi(table, key) }),
      },
    };
  });
  // The storage key names both the tool and the table, so tables with the same key in two tools
  // don't share what is stored.
  return (
    <DataTable
      caption={table.title}
      storageKey={`uyum.vergi.${scope.arac}.${table.key}`}
      data={table.rows.map((cells, place) => ({ place, cells }))}
      columns={columns}
      getRowId={({ place }) => String(place)}
      exportScope={scope.exportScope}
      exportCompanyIds={scope.companyId ? [scope.companyId] : []}
    />
  );
}
