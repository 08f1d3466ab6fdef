/*
 * Lays out a package preview: its facts, a warning if it was imported before, and a table of its
 * parameter entries with the action planned for each. The sentence behind the warning is exported
 * too, because the import dialog uses it as the reason for a disabled button.
 */
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { PackagePreview } from '#shared/contracts/parametre/paket.ts';
import { formatDate, formatDateTR } from '#shared/text/dates.ts';

/**
 * position is the entry's index in the package. It serves as the row id, which stays unique even
 * when two entries agree in all their other fields.
 */
type Entry = PackagePreview['parameters'][number] & { position: number };

/**
 * Keyed by the entry's action; the badge cell spreads the whole object, so the property names must
 * stay those of StatusBadge's props.
 */
const ACTIONS = {
  eklenecek: { label: 'Eklenecek', tone: 'success' },
  zaten_var: { label: 'Zaten var', tone: 'neutral' },
  cakisma: { label: 'Çakışma; eklenmez', tone: 'warning' },
} as const;

const COLUMNS: readonly DataColumn<Entry>[] = [
  { id: 'name', header: 'Parametre', accessorFn: ({ name }) => name, meta: { maxWidth: '18rem' } },
  {
    id: 'from',
    header: 'Yürürlük',
    accessorFn: ({ validFrom }) => validFrom,
    cell: ({ validFrom }) => formatDateTR(validFrom),
  },
  {
    id: 'value',
    header: 'Paketteki değer',
    accessorFn: ({ value }) => value,
    meta: { align: 'right', maxWidth: '9rem' },
  },
  {
    id: 'existing',
    header: 'Defterdeki değer',
    accessorFn: ({ existingValue }) => existingValue,
    meta: { align: 'right', maxWidth: '9rem' },
  },
  {
    id: 'action',
    header: 'İşlem',
    accessorFn: ({ action }) => ACTIONS[action].label,
    cell: ({ action }) => <StatusBadge {...ACTIONS[action]} />,
  },
];

/**
 * Null means that this check has nothing against the import.
 */
export const alreadyImportedText = ({ alreadyImported, version }: PackagePreview) =>
  alreadyImported ? `${version} sürümlü paket daha önce içe aktarılmış.` : null;

/** What importing a verified package would do. */
export function PackagePreviewView({ preview }: { preview: PackagePreview }) {
  // Calendar items are only counted, while parameters get a row each. A total of 12 with toAdd 5
  // reads “12 kalemden 5 tanesi eklenecek”.
  const { version, publishedAt, fileName, calendar, notes, parameters } = preview;
  return (
    <>
      <FactList
        items={{
          Paket: `${version} (${formatDate(publishedAt)}), imzası doğrulandı`,
          Dosya: fileName,
          Takvim: `${calendar.total} kalemden ${calendar.toAdd} tanesi eklenecek`,
          Not: notes,
        }}
      />
      {preview.alreadyImported && <Notice tone="warning">{alreadyImportedText(preview)}</Notice>}
      <DataTable
        caption="Paketteki parametre sürümleri"
        data={parameters.map((entry, position) => ({ ...entry, position }))}
        columns={COLUMNS}
        getRowId={({ position }) => String(position)}
        exportable={false}
        maxHeight={260}
      />
    </>
  );
}
