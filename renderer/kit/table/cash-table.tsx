import { useNakitScope } from '../session/nakit-scope.ts';
import { columnsOf } from './columns-of.tsx';
import { DataTable, type DataTableProps } from './data-table.tsx';

/** A list of the chosen company's records; while all companies are selected each row names its own. */
export function CashTable<Row extends { companyId: string | null }>({
  columns,
  ...table
}: DataTableProps<Row>) {
  const { companyId, allCompanies, companyName, companyLabel } = useNakitScope();
  const company = columnsOf<Row>().text('Şirket', (row) => companyName(row.companyId), {
    maxWidth: '12rem',
    givesWay: false,
  });
  return (
    <DataTable
      {...table}
      columns={allCompanies ? [{ ...company, id: 'sirket' }, ...columns] : columns}
      exportScope={companyLabel}
      exportCompanyIds={companyId ? [companyId] : undefined}
    />
  );
}
