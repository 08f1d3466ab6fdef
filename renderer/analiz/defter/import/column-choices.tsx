/*
 * Lists the money columns of a file with their totals and lets the user say whether each counts as
 * income, as expense or not at all. The sides come from the preview; a choice goes up through
 * onChoose, the file is read again, and the next preview brings the sides back. Nothing is stored
 * here, so what is selected follows from the props.
 */
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RadioGroup, RadioGroupItem } from '#kit/primitives/choice.tsx';
import { Label } from '#kit/primitives/input.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { SAID_SIDES, type SaidSide } from '#shared/analiz/defter/import/headings/said-columns.ts';
import type { OperationInput, OperationOutput } from '#shared/contracts/registry.ts';

/**
 * Taken from the operation's own input, so what is built here can be sent on unchanged.
 */
type Chosen = OperationInput<'defter.sutunSec'>['columns'];

const LABELS: Readonly<Record<SaidSide, string>> = {
  gelir: 'Gelir',
  gider: 'Gider',
  sayilmaz: 'Sayılmaz',
};

interface Props {
  preview: OperationOutput<'defter.onizle'>;
  /** What was chosen of this file; none where nothing was. */
  chosen: Chosen | null;
  /** The file is being read with it. */
  isReread: boolean;
  /**
   * Receives either the side of every listed column or, to undo the choices, an empty list.
   */
  onChoose(columns: Chosen): void;
}

/** As what each of the file's columns of money counts: open while that is asked, folded in later months. */
export function ColumnChoices({ preview, chosen, isReread, onChoose }: Props) {
  const { columns, doubts, areColumnsSaid } = preview;
  if (!columns.length) return null;
  // During a new reading the preview is still the old one, so the user's choice goes first and the
  // radio button doesn't jump back. Once the reading is done, the side in the preview counts.
  const sideOf = ({ column, side }: (typeof columns)[number]) =>
    (isReread && chosen?.find((one) => one.column === column)?.side) || side;
  // Sends the complete list, not just the change. With three columns read as gelir, gider and
  // sayilmaz, choosing gelir for the second sends gelir, gelir, sayilmaz. A choice that is still
  // being read is included through sideOf, so a quick second click keeps the first.
  const choose = (column: number, side: SaidSide) =>
    // The others stay as they are read now, whatever this one proves of them.
    onChoose(
      columns.map((one) => ({ column: one.column, side: one.column === column ? side : sideOf(one) })),
    );
  return (
    <Ayrinti baslik="Sütunlar" acik={chosen !== null || doubts.some(({ isOfColumns }) => isOfColumns)}>
      <div className="flex flex-wrap items-end gap-2">
        <PlainTable
          caption="Dosyanın para sütunları"
          className="max-w-full [&_th:nth-child(2)]:text-right"
          headers={['Sütun', 'Toplamı', 'Nasıl sayılsın']}
        >
          {columns.map((one) => (
            <tr key={one.column}>
              <th scope="row">{one.heading}</th>
              <td>
                <MoneyCell minor={one.amountMinor} />
              </td>
              <td>
                <RadioGroup
                  aria-label={one.heading}
                  orientation="horizontal"
                  className="flex gap-4"
                  value={sideOf(one)}
                  onValueChange={(value) => {
                    // The group reports a plain string; the lookup narrows it to a known side and
                    // drops anything else.
                    const side = SAID_SIDES.find((known) => known === value);
                    if (side) choose(one.column, side);
                  }}
                >
                  {SAID_SIDES.map((side) => (
                    <Label key={side} className="flex items-center gap-1.5 whitespace-nowrap font-normal">
                      <RadioGroupItem value={side} />
                      {LABELS[side]}
                    </Label>
                  ))}
                </RadioGroup>
              </td>
            </tr>
          ))}
        </PlainTable>
        {areColumnsSaid && (
          <Button variant="ghost" size="sm" onClick={() => onChoose([])}>
            Seçtiklerimi geri al
          </Button>
        )}
      </div>
    </Ayrinti>
  );
}
