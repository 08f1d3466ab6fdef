/*
 * Renders an editable, paged table of employees whose rows belong to the parent. Three column
 * lists (typed, chosen, ticked) produce both the headers and the cells, so a column is added in
 * one place. Each edit builds a new array and passes it to `onChange`; the grid itself stores only
 * whether the exemption column has appeared. Errors arrive as a map and are shown in the typed
 * cells as well as in a list below the table.
 */
import { PlusIcon, Trash2Icon } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { withPastedCells } from '#kit/fields/cell-paste.ts';
import { CellInput } from '#kit/fields/controlled-fields.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { NoteList } from '#kit/form/note-list.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Checkbox } from '#kit/primitives/choice.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { DISABILITY_OPTIONS, EXEMPT_WORK_OPTIONS, TREASURY_OPTIONS } from '../cerceve/fields.tsx';
import { gridProblems, useGridPage } from '../cerceve/grid.tsx';
import { emptyRow, type GridRow } from '../formlar/wages.ts';

/**
 * The order here is the order on screen, and the same sequence is given to the paste code as
 * `TYPED_FIELDS`. Each first entry must be a text property of `GridRow`, because it reads the
 * value, names the patch and starts the error key.
 */
const TYPED = [
  ['name', 'Personel'],
  ['gross', 'Brüt ücret'],
  ['extra', 'Ek ödemeler'],
  ['cumulative', 'Kümülatif matrah'],
  ['days', 'Prim günü'],
  ['carried', 'Devreden ek ödeme'],
] as const;
const TYPED_FIELDS = TYPED.map(([field]) => field);
const CHOSEN = [
  ['treasury', 'Hazine indirimi', TREASURY_OPTIONS],
  ['disability', 'Engellilik', DISABILITY_OPTIONS],
  ['exemptWork', 'Vergiden istisna', EXEMPT_WORK_OPTIONS],
] as const;
const CHECKED = [['sgdp', 'SGDP']] as const;

interface Props {
  rows: readonly GridRow[];
  /**
   * A cell's error is stored under the field name followed directly by the row's `key`, so it
   * stays with the row when others are removed. The plain key `rows` holds an error about the list
   * as a whole.
   */
  errors: FieldErrorMap;
  onChange(rows: readonly GridRow[]): void;
  /** Few companies employ doormen of flats or servants: the others have no column for their exemption. */
  hasExempt?: boolean;
  /** Further ways to fill the grid. */
  actions: ReactNode;
}

export function StaffGrid({ rows, errors, onChange, hasExempt = false, actions }: Props) {
  const id = useId();
  // Once shown the column stays, also when nobody is marked any more.
  const [showsExempt, setShowsExempt] = useState(hasExempt);
  // Setting state during rendering makes React render again at once, before the children. The
  // `!showsExempt` test ends this after one pass. It also catches rows that get an exemption
  // later, for example when the parent replaces the list.
  if (!showsExempt && (hasExempt || rows.some(({ exemptWork }) => exemptWork !== 'yok')))
    setShowsExempt(true);
  // Headers and cells both read this filtered list, so they stay aligned whether or not the
  // exemption column is shown.
  const chosen = CHOSEN.filter(([field]) => field !== 'exemptWork' || showsExempt);
  const { shown, offset, pager, showRow, onKeyDown } = useGridPage(rows);
  // Goes through all rows, not just the page on screen, so an error on another page is still
  // listed with its row number and column. Only when no cell has an error is `errors.rows` shown
  // instead.
  const problems = rows.flatMap(({ key }, index) =>
    TYPED.flatMap(([field, header]) =>
      errors[field + key] ? [`${index + 1}. satır, ${header}: ${errors[field + key]}`] : [],
    ),
  );
  return (
    <fieldset className="col-span-full grid min-w-0 grid-cols-1 gap-2" onKeyDown={onKeyDown}>
      <PlainTable
        caption="Personel listesi"
        headers={['No', ...[...TYPED, ...chosen, ...CHECKED].map(([, header]) => header), 'Sil']}
        className="[&_td]:px-0.5! [&_td]:py-1! [&_th]:whitespace-normal! [&_th]:px-1.5!"
      >
        {shown.map((row, place) => {
          // `place` counts within the page, while edits and labels need the position in the whole
          // list. With an offset of 25, the first row shown has index 25 and is labelled "26.
          // satır".
          const index = offset + place;
          // Copies the list with one row replaced; the parent's array is never changed in place.
          // The patch is laid over the row from this render, so its `key` and the other cells
          // survive.
          const set = (patch: Partial<GridRow>) => onChange(rows.with(index, { ...row, ...patch }));
          const named = (header: string) => `${index + 1}. satır: ${header}`;
          return (
            <tr key={row.key}>
              <th scope="row" className="text-muted tabular-nums">
                {index + 1}
              </th>
              {TYPED.map(([field, header]) => (
                <td key={field} className={field === 'days' ? 'min-w-14' : 'min-w-22'}>
                  <CellInput
                    label={named(header)}
                    numeric={field !== 'name'}
                    maxLength={200}
                    value={row[field]}
                    error={errors[field + row.key]}
                    onChange={(text) => set({ [field]: text })}
                    onCells={(cells) =>
                      onChange(
                        withPastedCells(rows, cells, { fields: TYPED_FIELDS, index, field, blank: emptyRow }),
                      )
                    }
                  />
                </td>
              ))}
              {chosen.map(([field, header, options]) => (
                <td key={field}>
                  <OptionSelect
                    id={`${id}-${field}-${row.key}`}
                    size="sm"
                    label={named(header)}
                    options={options}
                    value={row[field]}
                    onChange={(value) => set({ [field]: value })}
                  />
                </td>
              ))}
              {CHECKED.map(([field, header]) => (
                <td key={field} className="text-center">
                  <Checkbox
                    aria-label={named(header)}
                    checked={row[field]}
                    onCheckedChange={(state) => set({ [field]: state === true })}
                  />
                </td>
              ))}
              <td>
                <Button
                  type="button"
                  variant="ghost"
                  size="icon-sm"
                  aria-label={named('Sil')}
                  onClick={() => onChange(rows.toSpliced(index, 1))}
                >
                  <Trash2Icon />
                </Button>
              </td>
            </tr>
          );
        })}
      </PlainTable>
      <div className="flex flex-wrap items-center gap-2">
        <Button
          type="button"
          variant="outline"
          size="sm"
          onClick={() => {
            // `rows` is still the old array after this call, so its length is the index of the new
            // row: with 25 rows, `showRow(25)` asks for the 26th.
            onChange([...rows, emptyRow()]);
            showRow(rows.length);
          }}
        >
          <PlusIcon />
          Satır ekle
        </Button>
        {actions}
        <div className="ml-auto">{pager}</div>
      </div>
      <NoteList
        tone="danger"
        notes={gridProblems(errors.rows && !problems.length ? [errors.rows] : problems)}
      />
    </fieldset>
  );
}
