import { columnCurrencies } from '../../../kur/heading-currency.ts';
import type { Table } from './accounts.ts';
import type { Unit } from './amounts.ts';
import { isNear, type Quantity } from './quantities.ts';

/** Amounts of another period or in another unit, planned ones, and numbers that are no amounts. */
const OTHER =
  /\b(gecmis|gecen|butce\w*|hedef\w*|fark\w*|sapma\w*|degisim\w*|limit\w*|raporlama|grup|sunum|fonksiyonel|miktar\w*|adet|adedi|ortalama|oran\w*|pay|kur|kuru|no|numara\w*|tarih\w*|fis\w*|seviye\w*|vade\w*)\b/;
const OPENING = /\b(onceki|devir|devreden|acilis|donem basi|yilbasi|baslangic|01 01 20\d\d)\b(?!.*\b31 12)/;
const CLOSING = /\b(bakiye\w*|kalan\w*|sonu?|kapanis|toplam|kumulatif|31 12 20\d\d|cari|bu yil|bitis)\b/;
const BALANCE = /\b(bakiye\w*|kalan\w*|sonu?|kapanis|net)\b/;

const yearOf = (heading: string) =>
  OPENING.test(heading) ? 0 : Math.max(0, ...(heading.match(/\b20\d\d\b/g) ?? []).map(Number));

/** Opening balance + turnover = closing balance, in every account. */
const isSum = ({ net }: Quantity, turnover: Quantity, opening: Quantity | null, unit: Unit): boolean =>
  net.every((amount, at) => isNear(amount, (turnover.net[at] ?? 0) + (opening?.net[at] ?? 0), unit));

export interface Closing {
  closing: Quantity;
  turnover: Quantity | undefined;
  opening: Quantity | undefined;
  /** What might as well be the closing balance. */
  rivals: readonly Quantity[];
}

/** By it an answer names the columns: "7", "7,8". */
export const quantityKey = ({ columns }: Quantity): string =>
  columns
    .map(({ at }) => at + 1)
    .sort((a, b) => a - b)
    .join(',');
/** … where they are the balances with which the turnovers began. */
export const openingKey = (quantity: Quantity): string => `devir ${quantityKey(quantity)}`;

const withOpening = (turnover: Quantity, opening: Quantity): Quantity => ({
  ...turnover,
  net: turnover.net.map((amount, at) => amount + (opening.net[at] ?? 0)),
});

const COMPARED_ROWS = 200;

/** Turnovers that don't hold the opening entry: somewhere it is larger than they are. */
const standsApart = ({ net }: Quantity, { debit, credit }: Quantity) =>
  net.some((amount, at) => Math.abs(amount) > Math.abs((amount < 0 ? credit : debit)[at] ?? 0));

/**
 * Main accounts may sum the balances of both sides. These are smaller somewhere than the turnovers that lead to them; a
 * year's turnovers are never smaller than those of its last month.
 */
const sumsBalances = ({ debit, credit, heading }: Quantity, turnover: Quantity | undefined) =>
  turnover
    ? turnover.debit.some((amount, at) => amount > (debit[at] ?? 0)) ||
      turnover.credit.some((amount, at) => amount > (credit[at] ?? 0))
    : /\b(bakiye|kalan)/.test(heading);

/** Two columns that are headed as neither balances nor another period's amounts. */
const isTurnover = ({ columns, heading }: Quantity) =>
  columns.length > 1 && ![BALANCE, OPENING, OTHER].some((words) => words.test(heading));

/** The closing balance is the one to which opening and turnover lead; words rank what no equation proves. */
export function closingOf(
  all: readonly Quantity[],
  { headings, accounts }: Table,
  unit: Unit,
  answer?: string,
): Closing | null {
  const columns = all.flatMap((own) => own.columns.map(({ at }) => at));
  const currencies = columnCurrencies(
    headings,
    columns,
    accounts.slice(0, COMPARED_ROWS).map(({ row }) => row),
  );
  const inLira = all.filter((quantity) =>
    quantity.columns.every(({ at }) => (currencies.get(at) ?? 'TRY') === 'TRY'),
  );
  // A list without lira is read as it is, and asked about.
  const own = inLira.length ? inLira : all;
  const latest = Math.max(...own.map(({ heading }) => yearOf(heading)));
  const proofOf = (closing: Quantity) => {
    const others = own.filter((other) => other !== closing);
    const isOpening = ({ heading }: Quantity) => Number(OPENING.test(heading));
    const turnovers = others.filter(({ isGross }) => isGross);
    for (const turnover of turnovers.sort((one, other) => isOpening(one) - isOpening(other))) {
      if (isSum(closing, turnover, null, unit)) return { turnover, opening: undefined };
      const opening = others.find((other) => other !== turnover && isSum(closing, turnover, other, unit));
      if (opening) return { turnover, opening };
    }
    return undefined;
  };
  const ranked = own
    .map((quantity) => {
      const { heading } = quantity;
      const proof = proofOf(quantity);
      const rank =
        (proof ? 4 : 0) +
        (OTHER.test(heading) ? -8 : 0) +
        (OPENING.test(heading) ? -6 : 0) +
        (CLOSING.test(heading) ? 2 : 0) +
        (yearOf(heading) && yearOf(heading) < latest ? -6 : 0);
      return { quantity, proof, rank };
    })
    .sort((one, other) => other.rank - one.rank);
  const answered = ranked.find(({ quantity }) => quantityKey(quantity) === answer);
  const first = answered ?? ranked[0];
  if (!first) return null;

  const { quantity, proof } = first;
  const rivals = ranked.filter(
    (other) =>
      other !== first &&
      ((other.rank >= first.rank - 1 && other.rank < 4 && !isSum(other.quantity, quantity, null, unit)) ||
        // Without a heading nothing says that these amounts don't matter.
        (!other.quantity.isBalanced && !other.quantity.heading)),
  );
  const beginning = own.find((other) => openingKey(other) === answer);
  const isApart = (other: Quantity) =>
    !other.isGross && OPENING.test(other.heading) && standsApart(other, quantity);
  const holdsTurnovers = quantity.isGross && !sumsBalances(quantity, proof?.turnover);
  const opening = beginning ?? (holdsTurnovers ? own.find(isApart) : proof?.opening);
  const turnovers = own.filter(isTurnover);
  return {
    closing: holdsTurnovers && opening ? withOpening(quantity, opening) : quantity,
    turnover: holdsTurnovers
      ? quantity
      : // Balances may be headed as the turnovers that lead to them: "Borç", "Alacak", and once more.
        (proof?.turnover ??
        turnovers.find(({ isGross }) => isGross) ??
        (turnovers.includes(quantity) ? quantity : turnovers[0])),
    opening,
    rivals: answered || beginning ? [] : rivals.map((other) => other.quantity),
  };
}
