import { isSameBalance, provenClosings } from './closing.ts';
import { type MizanColumns, namesClosing, namesLira, namesOpening } from './header.ts';
import type { Quantity } from './quantities.ts';

/** How the columns of amounts are read. */
export interface ColumnChoice {
  columns: MizanColumns;
  /** What might as well be the closing balances; the first is how the sheet is read now. */
  rivals: readonly Quantity[];
}

const AMOUNT_COLUMNS = [
  'openingDebit',
  'openingCredit',
  'debitBalance',
  'creditBalance',
  'debit',
  'credit',
] as const satisfies readonly (keyof MizanColumns)[];

const columnsOf = ({ debit, credit }: Quantity): number[] => (credit === null ? [debit] : [debit, credit]);

/** By it an answer names the columns: "7", "7,8". */
export const quantityKey = (quantity: Quantity): string =>
  columnsOf(quantity)
    .map((column) => column + 1)
    .join(',');

/** … where they are the balances with which the turnovers began. */
export const openingKey = (quantity: Quantity): string => `devir ${quantityKey(quantity)}`;

const as = (
  quantity: Quantity | null | undefined,
  debitKey: keyof MizanColumns,
  creditKey: keyof MizanColumns,
) =>
  quantity
    ? { [debitKey]: quantity.debit, ...(quantity.credit !== null && { [creditKey]: quantity.credit }) }
    : {};

const withoutAmounts = (columns: MizanColumns): MizanColumns =>
  Object.fromEntries(
    Object.entries(columns).filter(([key]) => !AMOUNT_COLUMNS.some((amountKey) => amountKey === key)),
  );

const isIncomeAccount = (code: string) => /^[67]/.test(code);

/** Opening balances stand beside turnovers, and books open without income. */
const isOpeningOf = (quantity: Quantity, turnover: Quantity, codes: readonly string[]) =>
  turnover.isGross &&
  !quantity.isGross &&
  namesOpening(quantity.heading) &&
  quantity.net.every((amount, index) => amount === 0 || !isIncomeAccount(codes[index] ?? ''));

interface Sheet {
  /** As the headings name them. */
  named: MizanColumns;
  quantities: readonly Quantity[];
  /** Its heading says that it is another period's, or counts something else. */
  isOther(quantity: Quantity): boolean;
  codes: readonly string[];
}

/**
 * The headings propose, the figures decide: closing balances are those to which the turnovers lead. Where nothing proves
 * one reading and several are possible, the user has to say which it is.
 */
export function chooseColumns({ named, quantities, isOther, codes }: Sheet, answer?: string): ColumnChoice {
  const texts = withoutAmounts(named);
  const holding = (column: number | undefined) =>
    quantities.find((quantity) => column !== undefined && columnsOf(quantity).includes(column));
  const balance = holding(named.debitBalance ?? named.creditBalance);
  const turnover = holding(named.debit ?? named.credit);
  const proven = provenClosings(quantities);

  const read = (closing: Quantity): MizanColumns => {
    const proof = proven.find((found) => isSameBalance(found.closing, closing));
    const own =
      turnover && !isOther(turnover) && isSameBalance(closing, turnover) ? turnover : proof?.turnover;
    return {
      ...texts,
      ...as(own, 'debit', 'credit'),
      ...(closing !== own && as(closing, 'debitBalance', 'creditBalance')),
      ...(!isSameBalance(closing, own ?? closing) && as(proof?.opening, 'openingDebit', 'openingCredit')),
    };
  };

  // Amounts that can't be read are named row by row.
  const isNamed = AMOUNT_COLUMNS.some((key) => !key.startsWith('opening') && named[key] !== undefined);
  if (isNamed && !balance && !turnover) return { columns: named, rivals: [] };

  const answered = quantities.find((quantity) => quantityKey(quantity) === answer);
  if (answered) return { columns: read(answered), rivals: [] };
  const opened = quantities.find((quantity) => openingKey(quantity) === answer);
  if (opened) return { columns: { ...named, ...as(opened, 'openingDebit', 'openingCredit') }, rivals: [] };

  const amounts = quantities.filter(({ isCount }) => !isCount);
  const ownAmounts = amounts.filter((quantity) => !isOther(quantity));
  const own = ownAmounts.length ? ownAmounts : amounts;
  const inLira = own.filter(({ heading }) => namesLira(heading));
  const preferred = (found: readonly Quantity[]) => {
    const liras = found.filter((quantity) => inLira.includes(quantity));
    return liras.length ? liras : found;
  };
  const closings = proven.map(({ closing }) => closing);
  const ownClosings = closings.filter((closing) => !isOther(closing));
  const candidates = preferred(ownClosings.length ? ownClosings : closings);
  const [only] = candidates;
  if (only) {
    const rivals = distinct([...candidates, ...own.filter(isBalance)]).filter(
      (quantity) => !proven.some(({ opening }) => opening && isSameBalance(opening, quantity)),
    );
    const isRead =
      isSameBalance(only, balance ?? turnover ?? only) &&
      proven.some((found) => found.turnover === turnover && isSameBalance(found.closing, only));
    return { columns: isRead ? named : read(only), rivals: rivals.length > 1 ? rivals : [] };
  }

  const first = balance ?? turnover;
  // Turnovers beside balances that are named so are those of a month, or of the year without its opening.
  const possible = preferred(
    distinct([...(first ? [first] : []), ...own]).filter(
      (quantity) =>
        quantity === first ||
        (!(balance && (quantity.isGross || quantity === turnover)) && !namesOpening(quantity.heading)),
    ),
  );
  const [found] = possible;
  if (!found) return { columns: named, rivals: [] };
  if (found !== first) return { columns: read(found), rivals: possible.length > 1 ? possible : [] };
  // "Dönem Sonu Borç | Dönem Sonu Alacak" are balances already.
  const isClosing = balance || (!found.isGross && namesClosing(found.heading));
  const opening =
    isClosing || named.openingDebit !== undefined
      ? undefined
      : quantities.find((quantity) => quantity !== found && isOpeningOf(quantity, found, codes));
  return {
    columns:
      isClosing && !balance ? read(found) : { ...named, ...as(opening, 'openingDebit', 'openingCredit') },
    rivals: possible.length > 1 ? possible : [],
  };
}

const isBalance = ({ heading, isGross }: Quantity) =>
  !isGross && /\b(bakiye|kalan)/.test(heading) && !namesOpening(heading);

const distinct = (quantities: readonly Quantity[]): Quantity[] =>
  quantities.filter(
    (quantity, index) => quantities.findIndex((other) => isSameBalance(other, quantity)) === index,
  );
