import { type SchemaTable, schemaTables } from '../schema/description.ts';

/** A column that names a kept file. */
export interface FileReference {
  table: string;
  column: string;
  /** Gives the company to which a row of the table belongs. */
  company: string;
}

/** A file may go while a record that names it stays: then no foreign key tells of it. */
const FILE_COLUMN_PATTERN = /(^|_)file_id$/;

const schema = schemaTables();

export const FILE_REFERENCES: readonly FileReference[] = schema.flatMap((table) =>
  table.columns
    .filter((column) => parentOf(table, column) === 'uploaded_files')
    .map((column) => ({ table: table.name, column, company: companyOf(table) })),
);

function parentOf({ fks }: SchemaTable, column: string): string | undefined {
  const key = fks.find(({ columns }) => columns.includes(column));
  return key ? key.parent : FILE_COLUMN_PATTERN.test(column) ? 'uploaded_files' : undefined;
}

/** A row without a company column belongs to the company of the record on which it hangs. */
function companyOf({ name, columns, fks }: SchemaTable): string {
  if (name === 'companies') return `"companies".id`;
  if (columns.includes('company_id')) return `"${name}".company_id`;
  for (const { parent, columns: own, parentColumns } of fks) {
    const table = schema.find((candidate) => candidate.name === parent);
    if (table && parent !== name && parent !== 'uploaded_files')
      return `(SELECT ${companyOf(table)} FROM "${parent}" WHERE "${parent}"."${parentColumns[0]}" = "${name}"."${own[0]}")`;
  }
  throw new Error(`Dosyaya bağlanan kaydın şirketi bilinmiyor: ${name}`);
}
