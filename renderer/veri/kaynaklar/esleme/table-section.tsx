/*
 * Draws the section in which one table is chosen for a part of the mapping, with selects for its
 * columns and a preview of its first rows. It holds no choices itself: the values come from the
 * mapping form, and changes go back through callbacks, one for the table and one for the columns.
 * The chosen key is looked up in the discovery, and the column selects and the caller's extra
 * fields appear only if that table is found. The preview runs as a job of its own section.
 */
import { useMutation } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { Discovery, TablePreview } from '#shared/contracts/kaynak/kesif.ts';
import type { TableRole } from '#shared/kaynak/mapping/profile.ts';
import type { DiscoveredTable } from '#shared/kaynak/mapping/suggestions.ts';
import { formatInteger } from '#shared/text/display.ts';
import { call } from '../../../app/api/call.ts';
import { FieldGrid } from '../baglanti/field-grid.tsx';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { type Choices, tableKey } from './mapping-form.ts';

const NOT_MAPPED = '— Eşlenmedi —';

interface SelectsProps {
  table: DiscoveredTable | undefined;
  /**
   * Pairs of the key under which the choice is held in values and the label shown for it.
   */
  fields: readonly (readonly [key: string, label: string])[];
  values: Choices;
  onChange(changes: Choices): void;
}

/**
 * Usable without a section around it, for columns that belong to another table. Without a table
 * the selects are disabled and have no options.
 */
export function ColumnSelects({ table, fields, values, onChange }: SelectsProps) {
  const options =
    table?.columns.map(({ name, dataType }) => ({
      value: name,
      label: dataType ? `${name} (${dataType})` : name,
    })) ?? [];
  // Reports just the changed key, such as { date: 'GUN' }; the receiver must merge it, or the
  // other columns would be lost.
  return fields.map(([key, label]) => (
    <SelectField
      key={key}
      label={label}
      value={values[key] ?? ''}
      onChange={(name) => onChange({ [key]: name })}
      options={options}
      emptyLabel={NOT_MAPPED}
      disabled={!table}
    />
  ));
}

/**
 * Rows carry no id, so their position serves as the key. An empty cell gets a muted word, to tell
 * it from a column that failed to show.
 */
const PreviewTable = ({ preview: { columns, rows } }: { preview: TablePreview }) => (
  <PlainTable
    caption="Tablonun ilk satırları"
    headers={columns}
    className="max-h-72 overflow-auto whitespace-nowrap"
  >
    {[...rows.entries()].map(([position, cells]) => (
      <tr key={position}>
        {columns.map((column, index) => (
          <td key={column}>{cells[index] || <span className="text-muted">boş</span>}</td>
        ))}
      </tr>
    ))}
  </PlainTable>
);

/**
 * Undefined both when nothing is chosen and when a renewed discovery no longer has the table; in
 * the second case the choices still stand in the form.
 */
export const chosenTable = ({ tables }: Discovery, { table: key }: Choices) =>
  tables.find((table) => tableKey(table) === key);

/**
 * The table is left out because the section finds it itself from values.table.
 */
interface Props extends Omit<SelectsProps, 'table'> {
  title: string;
  description?: string;
  discovery: Discovery;
  /**
   * Selects which of the discovery's suggestion lists is used.
   */
  part: TableRole;
  /** Another table's columns are no choice any more. */
  onTable(key: string): void;
  children?: ReactNode;
}

/** The table that plays one part, its columns, and a look at its first rows. */
export function TableSection({ title, description, discovery, part, onTable, children, ...selects }: Props) {
  const job = useKaynakJob();
  const table = chosenTable(discovery, selects.values);
  // The mutation's variable is the table object itself, which is later compared with the chosen
  // one.
  const preview = useMutation({
    mutationFn: ({ schema, table: name }: DiscoveredTable) =>
      job.run('onizleme', (jobId) =>
        call('kaynak.tabloOnizle', { sourceId: discovery.sourceId, schema, table: name, jobId }),
      ),
    onError: notifyError,
  });
  // Keyed by schema and name together, since two schemas can hold tables of the same name. The map
  // keeps the order of the suggestions.
  const suggested = new Map(discovery.suggestions[part].map((one) => [tableKey(one), one]));
  // Suggested tables come first and are filtered from the rest, so none is offered twice. Only
  // suggestions have a score, which is what marks them in the label. An unknown row estimate is
  // left out, while an estimate of 0 is still shown.
  const options = [
    ...suggested.values(),
    ...discovery.tables.filter((one) => !suggested.has(tableKey(one))),
  ].map((one) => ({
    value: tableKey(one),
    label: [
      tableKey(one),
      one.rowEstimate !== null && `${formatInteger(one.rowEstimate)} satır`,
      'score' in one && 'önerilen',
    ]
      .filter(Boolean)
      .join(' · '),
  }));
  const chosen = selects.values.table ?? '';
  // A finished preview is shown only while the table it was read for is still the chosen one;
  // otherwise old rows would stand under another table's name.
  return (
    <Card title={title} description={description}>
      <div className="flex items-end gap-2">
        <SelectField
          className="min-w-0 grow"
          label={`${title} tablosu`}
          value={chosen}
          onChange={onTable}
          options={options}
          emptyLabel={NOT_MAPPED}
        />
        <ActionButton
          permission="create"
          variant="outline"
          disabled={!table || job.active}
          onClick={() => table && preview.mutate(table)}
        >
          Önizle
        </ActionButton>
      </div>
      {suggested.has(chosen) && (
        <p className="text-muted text-xs">{suggested.get(chosen)?.reasons.join(' ')}</p>
      )}
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Önizleme okunuyor" />
      {preview.data && preview.variables === table && <PreviewTable preview={preview.data} />}
      {table && (
        <FieldGrid>
          <ColumnSelects table={table} {...selects} />
          {children}
        </FieldGrid>
      )}
    </Card>
  );
}
