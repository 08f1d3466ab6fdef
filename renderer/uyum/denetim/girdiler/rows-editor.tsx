/*
 * Shows a list of text rows as an editable table with search, paging, adding, deleting and pasting
 * of cells. The rows belong to the parent: each edit builds a new array and hands it to
 * `onChange`, while only the search text and the page are kept here. Filtering changes the
 * positions on screen, so each found row carries its index in the full array, and edits are
 * written back through it.
 */
import { PlusIcon, Trash2Icon } from 'lucide-react';
import { useId, useState } from 'react';
import { withPastedCells } from '#kit/fields/cell-paste.ts';
import { CellInput } from '#kit/fields/controlled-fields.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Checkbox } from '#kit/primitives/choice.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { ListDefinition } from './definitions.ts';
import { type Field, type Texts, textsOf } from './texts.ts';

/**
 * Also decides when the search box appears and whether a new row goes to the end or the front, so
 * the three change together.
 */
const PAGE_SIZE = 25;

interface Props {
  caption: string;
  list: ListDefinition;
  rows: readonly Texts[];
  onChange(rows: Texts[]): void;
}

export function RowsEditor({ caption, list: { head, columns, add, fromLedger }, rows, onChange }: Props) {
  const [search, setSearch] = useState('');
  const [page, setOffset] = useState(0);
  const wanted = normalizeForSearch(search);
  // Hidden rows are left out of sight but stay in `rows`, so they are still there when the parent
  // saves. An empty search finds every row that isn't hidden.
  const found = rows.flatMap((row, index) =>
    !row.hidden && (!wanted || normalizeForSearch(row.name ?? '').includes(wanted)) ? { row, index } : [],
  );
  // A stored page can lie past the end once a search or a deletion shortens the list. With the
  // page at 50 and 3 rows found, the table starts again at 0 instead of being empty.
  const offset = page < found.length ? page : 0;
  const shown = found.slice(offset, offset + PAGE_SIZE);
  const append = () => {
    // In a long list the new row comes first, where it is seen.
    onChange(rows.length < PAGE_SIZE ? [...rows, textsOf(columns)] : [textsOf(columns), ...rows]);
    // The new row has no name yet, so a search left in place would hide it.
    setSearch('');
    setOffset(0);
  };
  /** Pasted cells go on through the rows that are found, as they stand below each other. */
  const paste = (cells: string[][], at: number, field: string) => {
    // `at` counts within the found rows, not within the page, which is why the cells pass `offset
    // + place`. New rows can arise only where the list has an `add` button.
    const pasted = withPastedCells(
      found.map(({ row }) => row),
      cells,
      {
        fields: columns.map(({ key }) => key),
        index: at,
        field,
        blank: add ? () => textsOf(columns) : undefined,
        // A null stands for a cell that takes no pasted value. It protects the ledger's own
        // columns in a locked row, while the marks beside them can still be pasted.
        read: (key, text, row) =>
          row.locked && fromLedger?.includes(key) ? null : cellValue(columns, key, text),
      },
    );
    const next = [...rows];
    // Puts each row back at its place in the full array. Places beyond the found rows have no
    // index and go to the end: with 4 rows of which 2 are found, a third pasted row lands at 4 and
    // a fourth at 5, as `next.length` grows with each.
    for (const [place, row] of pasted.entries()) next[found[place]?.index ?? next.length] = row;
    onChange(next);
  };
  return (
    <div className="grid grid-cols-1 gap-2">
      {(rows.length > PAGE_SIZE || search) && (
        <div className="w-64">
          <CellInput label="Ada göre ara" placeholder="Ada göre ara" value={search} onChange={setSearch} />
        </div>
      )}
      {shown.length > 0 && (
        <div className="relative overflow-x-auto">
          <PlainTable
            caption={caption}
            headers={[...(head ? [head] : []), ...columns.map(({ label }) => label), ...(add ? [''] : [])]}
          >
            {shown.map(({ row, index }, place) => (
              <tr key={index}>
                {head && <td className="min-w-28">{row.caption}</td>}
                {columns.map((column) => (
                  <td key={column.key} className="px-1!">
                    <Cell
                      column={column}
                      label={`${row.name || `${index + 1}. satır`}: ${column.label}`}
                      value={row[column.key] ?? ''}
                      locked={Boolean(row.locked && fromLedger?.includes(column.key))}
                      onChange={(value) => onChange(rows.with(index, { ...row, [column.key]: value }))}
                      onCells={(cells) => paste(cells, offset + place, column.key)}
                    />
                  </td>
                ))}
                {add && (
                  <td>
                    {row.locked ? (
                      <span className="text-muted text-xs">Muavin</span>
                    ) : (
                      <Button
                        variant="ghost"
                        size="sm"
                        aria-label={`${index + 1}. satırı sil`}
                        onClick={() => onChange(rows.toSpliced(index, 1))}
                      >
                        <Trash2Icon />
                      </Button>
                    )}
                  </td>
                )}
              </tr>
            ))}
          </PlainTable>
        </div>
      )}
      {found.length > PAGE_SIZE && (
        <Pager
          offset={offset}
          shown={shown.length}
          total={found.length}
          pageSize={PAGE_SIZE}
          onOffset={setOffset}
        />
      )}
      {add && (
        <Button variant="outline" size="sm" className="justify-self-start" onClick={append}>
          <PlusIcon />
          {add}
        </Button>
      )}
    </div>
  );
}

/** What a copied text says in its column; none where it is no choice of it. */
function cellValue(columns: readonly Field[], key: string, text: string): string | null {
  // A tick column takes 'evet' as ticked and any other text as not. A column of choices is matched
  // by its label, folded as for search, and gives the key that is stored, not the label. Text,
  // amounts and other kinds are passed on as copied.
  const kind = columns.find((column) => column.key === key)?.kind;
  const folded = normalizeForSearch(text);
  if (kind === 'check') return folded === 'evet' ? 'evet' : '';
  if (typeof kind !== 'object') return text;
  return Object.keys(kind).find((choice) => normalizeForSearch(kind[choice] ?? '') === folded) ?? null;
}

/**
 * Pasting starts only in a text or number cell, as the other controls don't get `onCells`. The
 * pasted block may still run on into ticks and choices beside it.
 */
function Cell({
  column: { kind },
  locked,
  onCells,
  ...input
}: {
  column: Field;
  label: string;
  value: string;
  locked: boolean;
  onChange(value: string): void;
  onCells(cells: string[][]): void;
}) {
  // Called before the early returns, because hooks must run in the same order on each render and a
  // cell may change between locked and editable.
  const id = useId();
  const { label, value, onChange } = input;
  // Shown as plain text, with the label of a choice in place of its key.
  if (locked)
    return (
      <p className={kind ? undefined : 'text-right tabular-nums'}>
        {typeof kind === 'object' ? kind[value] : value}
      </p>
    );
  if (kind === 'check')
    return (
      <Checkbox
        aria-label={label}
        checked={value !== ''}
        onCheckedChange={(state) => onChange(state === true ? 'evet' : '')}
      />
    );
  // The '' choice is taken out of the options and given as the empty label instead, so it isn't
  // offered twice. Kinds without a '' entry have no such label.
  if (typeof kind === 'object')
    return (
      <div className="min-w-28">
        <OptionSelect
          id={id}
          size="sm"
          {...input}
          emptyLabel={kind['']}
          options={labelOptions(kind).filter((option) => option.value)}
        />
      </div>
    );
  return (
    <div className="min-w-32">
      <CellInput {...input} onCells={onCells} numeric={kind !== 'text'} />
    </div>
  );
}
