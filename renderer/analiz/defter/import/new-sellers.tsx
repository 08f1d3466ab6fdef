/*
 * Names the sellers that are new to the book and lets the user leave out all entries of one of
 * them. The sentence on top names the first few and sums up the rest, while the fold below has a
 * checkbox per seller. Ticking works on the row ids in leftOut, which the parent owns and gets
 * back as a new list through onLeaveOut.
 */
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { BOOK_ENTRY_KIND_DEFS } from '#shared/analiz/defter/entries.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';

type Sellers = OperationOutput<'defter.onizle'>['newSellers'];

/** In a client's first month all of them are new. */
const MOST_NAMED = 5;
/** Of a whole year's list nobody goes through all of them. */
const MOST_OFFERED = 200;

const minorOf = (sellers: Sellers): number => sellers.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

interface Props {
  sellers: Sellers;
  /** The entries that don't count. */
  leftOut: readonly string[];
  onLeaveOut(rows: string[]): void;
}

/** The few sellers that the book doesn't have yet, in one line: nothing has to be answered. */
export function NewSellers({ sellers, leftOut, onLeaveOut }: Props) {
  const [first] = sellers;
  // Without new sellers nothing is drawn, and the lines below can rely on first.
  if (!first) return null;
  // If all share one kind, it is said once in the introduction; otherwise it follows each name in
  // brackets.
  const areAlike = sellers.every(({ kind }) => kind === first.kind);
  const labelOf = ({ name, kind, amountMinor }: Sellers[number]) =>
    `${name} ${formatMoneyMinor(amountMinor)}${areAlike ? '' : ` (${BOOK_ENTRY_KIND_DEFS[kind].label})`}`;
  const others = sellers.slice(MOST_NAMED);
  // With 8 sellers the list has 5 names and a sixth item that counts the other 3 and adds up their
  // amounts. With 5 or fewer that item is missing.
  const named = [
    ...sellers.slice(0, MOST_NAMED).map(labelOf),
    ...(others.length
      ? [`${formatInteger(others.length)} satıcı daha ${formatMoneyMinor(minorOf(others))}`]
      : []),
  ];
  return (
    <div className="text-sm">
      <p className="text-muted">
        Defterde ilk kez görülen satıcılar{areAlike && ` (${BOOK_ENTRY_KIND_DEFS[first.kind].label})`}:{' '}
        {named.join(', ')}.
      </p>
      <Ayrinti baslik="Özel ya da yıllarca kullanılacak olanı alma">
        <div className="grid gap-1 sm:grid-cols-2">
          {sellers.slice(0, MOST_OFFERED).map((seller) => (
            <CheckField
              key={seller.rows[0]}
              label={labelOf(seller)}
              checked={seller.rows.every((row) => leftOut.includes(row))}
              onChange={(isLeftOut) => {
                // The seller's rows come out first in either case, so ticking can't list a row
                // twice. With ['a', 'b'] left out and a seller of ['b', 'c'], ticking gives ['a',
                // 'b', 'c'] and unticking gives ['a']. The box was unticked before, as it takes
                // every row to be left out to show it ticked.
                const left = leftOut.filter((row) => !seller.rows.includes(row));
                onLeaveOut(isLeftOut ? [...left, ...seller.rows] : left);
              }}
            />
          ))}
        </div>
      </Ayrinti>
    </div>
  );
}
