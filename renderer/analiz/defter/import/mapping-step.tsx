import { SelectField } from '#kit/fields/controlled-fields.tsx';
import type { PickedBookFile } from '#shared/contracts/defter-ice-aktar.ts';
import { BOOK_ENTRY_KIND_DEFS, BOOK_ENTRY_KINDS } from '#shared/defter/entries.ts';
import {
  BOOK_IMPORT_COLUMN_LABELS,
  BOOK_IMPORT_COLUMNS,
  type BookImportColumn,
  columnLetter,
} from '#shared/defter/import/columns.ts';
import type { Choices } from './choices.ts';

const NO_COLUMN = '__yok__';
const KINDS = BOOK_ENTRY_KINDS.map((value) => ({ value, label: BOOK_ENTRY_KIND_DEFS[value].label }));

interface Props {
  file: PickedBookFile;
  choices: Choices;
  onChange(choices: Choices): void;
}

/** Which column holds what. */
export function MappingStep({ file, choices, onChange }: Props) {
  const { sheetIndex, headerRow, mapping, defaultKind } = choices;
  const head = file.sheets[sheetIndex]?.head ?? [];
  const headings = head[headerRow] ?? [];
  const width = Math.max(0, ...head.map((row) => row.length));
  const columns = Array.from({ length: width }, (_, index) => ({
    value: String(index),
    label: [columnLetter(index), headings[index]].filter(Boolean).join(' · '),
  }));
  const mapColumn = (field: BookImportColumn, column: string) => {
    const { [field]: _former, ...others } = mapping;
    onChange({ ...choices, mapping: column === NO_COLUMN ? others : { ...others, [field]: Number(column) } });
  };
  return (
    <div className="grid gap-5">
      <div className="grid gap-3 sm:grid-cols-3">
        <SelectField
          label="Sayfa"
          value={String(sheetIndex)}
          options={file.sheets.map(({ index, name }) => ({ value: String(index), label: name }))}
          onChange={(index) => onChange({ ...choices, sheetIndex: Number(index) })}
        />
        <SelectField
          label="Başlık satırı"
          value={String(headerRow)}
          options={head.map((row, index) => ({
            value: String(index),
            label: [`${index + 1}. satır`, row.find(Boolean)].filter(Boolean).join(' · '),
          }))}
          onChange={(index) => onChange({ ...choices, headerRow: Number(index) })}
        />
        <SelectField
          label="Varsayılan kayıt türü"
          emptyLabel="Seçilmedi"
          value={defaultKind}
          options={KINDS}
          onChange={(kind) =>
            onChange({ ...choices, defaultKind: BOOK_ENTRY_KINDS.find((one) => one === kind) ?? '' })
          }
        />
      </div>
      <div className="grid gap-3 border-t pt-4 sm:grid-cols-2 xl:grid-cols-3">
        {BOOK_IMPORT_COLUMNS.map((field) => (
          <SelectField
            key={field}
            label={BOOK_IMPORT_COLUMN_LABELS[field]}
            required={field === 'date' || field === 'amount'}
            value={String(mapping[field] ?? NO_COLUMN)}
            options={[{ value: NO_COLUMN, label: 'Sütun yok' }, ...columns]}
            onChange={(column) => mapColumn(field, column)}
          />
        ))}
      </div>
    </div>
  );
}
