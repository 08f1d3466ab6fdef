/*
 * Lets the user say how a picked sheet is to be read: which sheet, which header row, which column
 * feeds which field, and what kind an entry gets by default. It holds no state of its own. Each
 * change goes up through onChange as a whole new choices object, and what is shown comes back down
 * from the parent.
 */
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { ColumnField, HeaderRowField, SheetField } from '#kit/fields/sheet-fields.tsx';
import { BOOK_ENTRY_KIND_DEFS, BOOK_ENTRY_KINDS } from '#shared/analiz/defter/entries.ts';
import {
  BOOK_IMPORT_COLUMN_LABELS,
  BOOK_IMPORT_COLUMNS,
  type BookImportColumn,
} from '#shared/analiz/defter/import/headings/columns.ts';
import type { PickedBookFile } from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { Choices } from './choices.ts';

const KINDS = BOOK_ENTRY_KINDS.map((value) => ({ value, label: BOOK_ENTRY_KIND_DEFS[value].label }));

interface Props {
  file: PickedBookFile;
  /**
   * Replaced, not mutated: each handler below copies it and changes its own part.
   */
  choices: Choices;
  onChange(choices: Choices): void;
}

/** Which column holds what. */
export function MappingStep({ file, choices, onChange }: Props) {
  const { sheetIndex, headerRow, mapping, defaultKind } = choices;
  // A sheet index that matches no sheet gives an empty head, so the fields still render without
  // rows to choose from.
  const head = file.sheets[sheetIndex]?.head ?? [];
  // Null takes the field out of the mapping instead of storing null, since the default kind's
  // required check looks for undefined. With {date: 0, amount: 3}, null for amount leaves {date:
  // 0}, and 5 gives {date: 0, amount: 5}. The test is for null and not for falsiness because 0 is
  // a valid column.
  const mapColumn = (field: BookImportColumn, column: number | null) => {
    const { [field]: _former, ...others } = mapping;
    onChange({ ...choices, mapping: column === null ? others : { ...others, [field]: column } });
  };
  // The default kind is required as long as neither a kind column nor an expense amount column is
  // mapped. The select hands back a plain string, so it is looked up among the known kinds, and
  // anything else becomes '', the unselected state.
  return (
    <div className="grid gap-5">
      <div className="grid gap-3 sm:grid-cols-3">
        <SheetField
          sheets={file.sheets}
          value={sheetIndex}
          // Another sheet may hold the purchases.
          onChange={(index) => onChange({ ...choices, sheetIndex: index, defaultKind: '' })}
        />
        <HeaderRowField
          head={head}
          value={headerRow}
          onChange={(index) => onChange({ ...choices, headerRow: index })}
        />
        <SelectField
          label="Varsayılan kayıt türü"
          required={mapping.kind === undefined && mapping.expenseAmount === undefined}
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
          <ColumnField
            key={field}
            label={BOOK_IMPORT_COLUMN_LABELS[field]}
            required={field === 'date' || field === 'amount'}
            head={head}
            headerRow={headerRow}
            value={mapping[field] ?? null}
            onChange={(column) => mapColumn(field, column)}
          />
        ))}
      </div>
    </div>
  );
}
