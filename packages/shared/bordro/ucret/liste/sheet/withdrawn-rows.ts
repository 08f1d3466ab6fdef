// A premium return that was corrected lists somebody as he was declared first, takes that back, and declares him anew.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { namesExtra } from '../columns/extras.ts';
import { type Layout, layoutOf } from '../columns/layout.ts';
import { minorIn } from '../columns/table.ts';
import { kindOfGross } from '../earnings/gross-headings.ts';
import { identityIn } from '../person/same-person.ts';
import { nameColumns } from './workplaces.ts';

/** "Belge Mahiyeti" */
const NATURE = /\bmahiyet/;
const PAPER = '( (belge|bildirge|beyanname)(si)?)?$';
const DECLARED = new RegExp(`^(asil|ek)${PAPER}`);
const WITHDRAWN = new RegExp(`^iptal${PAPER}`);

function natureOf(cell: Cell | undefined, isNamed: boolean): 'declared' | 'withdrawn' | null {
  const text = normalizeImportText(cell);
  if (DECLARED.test(text) || (isNamed && /^[ae]$/.test(text))) return 'declared';
  return WITHDRAWN.test(text) || (isNamed && text === 'i') ? 'withdrawn' : null;
}

/** -1 where no column says of each row whether it declares or takes back. */
function natureColumn({ headerRow, headings }: Layout, rows: readonly Row[]): number {
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  return headings.findIndex((heading, column) => {
    const isNamed = NATURE.test(heading) || NATURE.test(normalizeImportText(rows[headerRow]?.[column]));
    const natures = below.flatMap((row) => (cellText(row[column]) ? [natureOf(row[column], isNamed)] : []));
    return natures.length > 0 && !natures.includes(null) && (isNamed || natures.includes('declared'));
  });
}

export interface Declared {
  rows: readonly Row[];
  /** Where the list says it; -1 for nowhere. */
  nature: number;
  /** Whose rows were taken back. */
  withdrawn: readonly string[];
}

/** Without the rows that were taken back, and those that do so. Every other row stays where it is. */
export function withoutWithdrawn(rows: readonly Row[]): Declared {
  const layout = layoutOf(rows);
  const nature = layout ? natureColumn(layout, rows) : -1;
  if (!layout || nature < 0) return { rows, nature: -1, withdrawn: [] };
  const { headerRow, headings, columns } = layout;
  const identity = identityIn(rows[headerRow] ?? []);
  const nameOf = (row: Row) =>
    nameColumns(columns)
      .map((column) => cellText(row[column]))
      .filter(Boolean)
      .join(' ');
  const amounts = headings.flatMap((heading, column) =>
    kindOfGross(heading) !== undefined || namesExtra(heading) ? [column] : [],
  );
  // Some programs write with a minus what is taken back.
  const isAlike = (row: Row, other: Row) =>
    (identity.of(row, nameOf(row)) ?? nameOf(row)) === (identity.of(other, nameOf(other)) ?? nameOf(other)) &&
    amounts.every((column) => Math.abs(minorIn(row[column])) === Math.abs(minorIn(other[column])));
  const differences = (row: Row, other: Row) =>
    headings.filter((_, column) => cellText(row[column]) !== cellText(other[column])).length;
  const isWithdrawal = (row: Row) => natureOf(row[nature], true) === 'withdrawn';
  const below = rows.slice(headerRow + 1);
  const gone = new Set<Row>();
  const withdrawals = below.filter(isWithdrawal);
  for (const withdrawal of withdrawals) {
    const [first] = below
      .filter((row) => !gone.has(row) && !isWithdrawal(row) && isAlike(row, withdrawal))
      .sort((a, b) => differences(a, withdrawal) - differences(b, withdrawal));
    if (first) gone.add(first);
    gone.add(withdrawal);
  }
  return {
    rows: gone.size ? rows.map((row) => (gone.has(row) ? [] : row)) : rows,
    nature,
    withdrawn: [...new Set(withdrawals.map(nameOf))],
  };
}
