// Which columns hold a statement's amounts, and on which side they stand, is told by its balances: each is the one
// before plus the amount. Only where they don't run do the headings decide.
import { namedCurrency } from '../../../kur/heading-currency.ts';
import { isTotalLabel, namesTotal } from '../../../sheets/list-total.ts';
import { FOLDED_MONTH_NAMES, formatDate } from '../../../text/dates.ts';
import { foldText, valueKey } from '../../../text/folding.ts';
import {
  type Amounts,
  type Figures,
  figuresIn,
  inOneColumn,
  inTwoColumns,
  isHit,
  LEFT,
  MOST_WORDS_FOR_SIDES,
  type Source,
  type StatementTable,
  sourcesIn,
} from './amount-sources.ts';
import { type Chain, chainsIn, surestProofs } from './balance-chains.ts';
import { sideOf } from './columns.ts';
import { EkstreFormatError, readMinor } from './parsed.ts';
import { type Fees, feesIn, netOfFees } from './statement-fees.ts';
import { areOfBooks, mayBePaid, OF_SIDES, sideInWords, sidesByWords, titlesOfAmounts } from './unsigned.ts';

/** One way to read a table. */
export interface AmountReading {
  /** The columns of the amounts. */
  source: readonly number[];
  amounts: Amounts;
  balances: Amounts;
  /** What the balances show to have been taken beside the amounts; none where they hold it. */
  fees: Amounts;
  isNewestFirst: boolean;
  /** Whether nothing tells that its amounts are receipts. */
  isGuess: boolean;
  /** What tells it from the other ways, and the currency that its heading names. */
  label: string;
  currency: string | null;
}

/** Of fewer rows a column may follow the sides by chance. */
const FEWEST_TO_LEARN_FROM = 6;
/** Rows that have to bear them out beyond one for each word, under a heading for sides and under any other. */
const [FEWEST_UNDER_SIDES, FEWEST_UNDER_OTHERS] = [4, 8];
/** Of a balance's changes as many must be amounts before they overrule the signs in the file. */
const SHARE_TO_OVERRULE = 0.8;

/** Beside an amount that is the balance. */
const CARRIED = /\b(devreden|devir|devri|nakil|nakli|yekun|acilis|bakiye|bakiyesi)\b/;
/** "Ocak 2026 toplamı", but not "Ocak satışları toplamı" */
const OF_MONTH = new RegExp(`^(${FOLDED_MONTH_NAMES.join('|')})( \\d{4})?( ayi| ay)? toplam(i|lari)?$`);
const ONLY_CARRIED =
  /^(\w+ ){0,2}(devreden|devir|nakli yekun|(acilis|onceki|donem basi) bakiye(si)?)( bakiye(si)?)?$|^((donem|ay|gun|yil) sonu |kapanis |son |guncel |mevcut )?bakiye(si)?$|^(onceki|gecen) (donem|ay|ekstre) (borcu|bakiyesi)$/;
const CARD_DEBT = /^((toplam )?(donem|ekstre|hesap ozeti|kart) borcu|(odenecek )?asgari (odeme )?tutar(i)?)$/;

const range = (length: number) => Array.from({ length }, (_, index) => index);
const isSame = (a: Amounts, b: Amounts) => a.every((amount, row) => (amount || 0) === (b[row] || 0));

/** Where the amounts stand, and the balances that prove it; no chain where none do. */
interface Found {
  source: Source;
  chain: Chain | null;
}

/** The amounts that balances prove; null where they prove none, or one that fits them by chance. */
function provenIn(figures: Figures, fees: Fees, byHeading: readonly Source[]): Found[] | null {
  const { free, named, table } = figures;
  const chains = chainsIn(figures, fees);
  const pairs = () =>
    free.flatMap((a) => free.flatMap((b) => (a < b ? [inTwoColumns(figures, [a, b], false)] : [])));
  const surest =
    surestProofs(chains, [...byHeading, ...free.map((column) => inOneColumn(figures, column))]) ??
    surestProofs(chains, pairs());
  // A number of another kind may fit the balances of a short list, too.
  // Of two rows another amount may look like what the first one left.
  const isLeft = (column: number) => named.length > 0 || LEFT.test(foldText(table.headings[column] ?? ''));
  const fitting = surest?.filter(
    ({ source, chain, hits }) => byHeading.includes(source) && (hits > 1 || isLeft(chain.column)),
  );
  // Without a balance that is called so a few numbers fit each other by chance.
  return fitting?.length ? fitting : named.length || !byHeading.length ? surest : null;
}

/** Every way to read the amounts for which as much speaks as for any other; mostly it is one. */
export function readAmounts(table: StatementTable): AmountReading[] {
  const figures = figuresIn(table);
  const fees = feesIn(figures);
  const { named, plainest } = sourcesIn(figures, fees.columns);
  const net = netOfFees(figures, fees);
  const found: Found[] =
    provenIn(figures, fees, named) ??
    (net ? [net.source] : plainest).map((source) => ({ source, chain: null }));
  const readings = found.flatMap((one) => readingsOf(one, figures, fees, net));
  return readings.filter(
    ({ amounts, fees: taken }, at) =>
      !readings
        .slice(0, at)
        .some((earlier) => isSame(amounts, earlier.amounts) && isSame(taken, earlier.fees)),
  );
}

/** The ways in which amounts may be read that stand in these columns: with their fees or without, in and out. */
function readingsOf(
  { source, chain }: Found,
  { table, amountsIn, named, own }: Figures,
  { taken }: Fees,
  net: ReturnType<typeof netOfFees>,
): AmountReading[] {
  const label = source.columns.map((column) => table.headings[column]).join(', ');
  // Without balances or net amounts nothing tells whether an amount holds its fee.
  const isFeeTold =
    chain?.feeColumns.length ||
    taken.some((fee, row) => fee && isHit(source.amounts[row], chain?.changes[row]));
  const ways =
    !net && taken.some(Boolean) && !isFeeTold
      ? [
          { fees: [], ofFees: 'masraf tutarın içinde' },
          { fees: taken, ofFees: 'masraf ayrıca ödendi' },
        ]
      : [{ fees: chain?.fees ?? [], ofFees: '' }];
  // What bears no fee beside others that do may be a rent of the terminal, or money that was taken back.
  const sided =
    !chain && net?.isIncome
      ? [{ amounts: movedAmounts(table, source, chain), isGuess: !taken.every(Boolean) }]
      : withSides(table, source, chain);
  // What may still be drawn runs like the balance, but isn't it.
  const balance = chain ? chain.column : (own[0] ?? -1);
  const isOwn = balance >= 0 && (!named.length || own.includes(balance));
  return sided.flatMap(({ amounts, note, isGuess = false }) =>
    ways.map(({ fees, ofFees }) => ({
      amounts,
      isGuess,
      source: source.columns,
      balances: isOwn ? amountsIn(balance) : table.rows.map(() => null),
      fees,
      isNewestFirst: chain?.isNewestFirst ?? false,
      label: [label, note, ofFees].filter(Boolean).join(' · '),
      currency: namedCurrency(label),
    })),
  );
}

/** What is blocked, told twice or only announced leaves the balance as it was, where all others change it by their amount. */
function idleRows({ amounts }: Source, chain: Chain | null): (row: number) => boolean {
  const changes = chain?.changes ?? [];
  const moved = changes.filter(Boolean).length;
  const idle = changes.filter((change, row) => change === 0 && amounts[row]).length;
  const isProven =
    moved > 1 && moved >= idle && changes.every((change, row) => !change || isHit(amounts[row], change));
  return (row) => isProven && changes[row] === 0;
}

/**
 * The rows that name a sum and hold that of the rows next to them, such as each day's. What card machines took in is
 * called a sum, too: it isn't that of its neighbours.
 */
function sumRows({ rows, columns }: StatementTable, amounts: Amounts): ReadonlySet<number> {
  // Or nothing at all stands there, where all others are explained.
  const isNameless = rows.map(({ cells }) => !cells[columns.description]);
  const areMostNamed = isNameless.filter(Boolean).length * 2 < rows.length;
  const isNamed = rows.map(({ cells }, row) => cells.some(namesTotal) || (areMostNamed && isNameless[row]));
  const named = range(rows.length).filter((row) => isNamed[row] && !rows[row]?.cells.some(isTotalLabel));
  const areSums = (step: number) => {
    const parts = named.map((row) => {
      const own: number[] = [];
      for (let at = row + step; isNamed[at] === false; at += step) own.push(amounts[at] ?? 0);
      // Beside words for the sides a sum has none, or is that of both.
      const sums = [own, own.map(Math.abs)].map((parts) => parts.reduce((sum, amount) => sum + amount, 0));
      return own.length && sums.some((sum) => Math.abs(sum) === Math.abs(amounts[row] ?? 0)) ? own.length : 0;
    });
    return parts.every(Boolean) && parts.some((count) => count > 1);
  };
  return new Set(areSums(-1) || areSums(1) ? named : []);
}

/** Whether a row only repeats the balance with which the table begins, or sums up the others. */
function isNoMovement(
  { rows, isCard }: StatementTable,
  row: number,
  amount: number,
  balance: number | null,
): boolean {
  const texts = rows[row]?.cells.map(foldText) ?? [];
  if (
    texts.some(
      (text) => isTotalLabel(text) || OF_MONTH.test(text) || (namesTotal(text) && CARRIED.test(text)),
    )
  )
    return true;
  return balance === null
    ? (row === 0 || row === rows.length - 1) &&
        texts.some((text) => ONLY_CARRIED.test(text) || (isCard && CARD_DEBT.test(text)))
    : Math.abs(amount) === Math.abs(balance) && texts.some((text) => CARRIED.test(text));
}

/** The amounts without those of rows that moved nothing: sums, what was carried forward and what is only announced. */
function movedAmounts(table: StatementTable, source: Source, chain: Chain | null): Amounts {
  const sums = sumRows(table, source.amounts);
  const isIdle = idleRows(source, chain);
  return source.amounts.map((amount, row) =>
    amount &&
    (isIdle(row) ||
      (chain?.changes[row] === 0 && table.rows[row]?.cells.some(namesTotal)) ||
      (sums.has(row) && !chain?.changes[row]) ||
      isNoMovement(table, row, amount, chain?.balances[row] ?? null))
      ? 0
      : amount,
  );
}

/** The amounts with the signs that the balances give them; two ways when they leave one row's open. */
function withSides(
  table: StatementTable,
  source: Source,
  chain: Chain | null,
): { amounts: Amounts; note?: string; isGuess?: boolean }[] {
  const amounts = movedAmounts(table, source, chain);
  const [single] = amounts;
  if (single && amounts.length === 1) {
    const balance = readMinor(table.rows[0]?.cells[table.columns.balance] ?? '');
    const sign = signFromOpening(table, single, balance);
    if (sign) return [{ amounts: [sign * Math.abs(single)] }];
  }
  if (!chain) return withoutBalances(table, source, amounts);
  const proven = amounts.map((amount, row) => {
    const change = chain?.changes[row];
    return isHit(amount, change) ? change : null;
  });
  const agrees = proven.every((change, row) => change === null || change === amounts[row]);
  const [hits, steps] = [proven, chain?.changes ?? []].map((changes) => changes.filter(Boolean).length);
  // In a list of chosen movements equal amounts may follow each other by chance.
  if (agrees) return oldestBySide(table, source, chain, amounts);
  if ((hits ?? 0) < (steps ?? 0) * SHARE_TO_OVERRULE) return [{ amounts }];

  const { ofMark, ofWord } = signsByWords(table, source, proven);
  const signed = amounts.map((amount, row) => {
    if (!amount || proven[row]) return proven[row] ?? amount;
    const side = sideInWords(table.rows[row]?.cells.join(' ') ?? '');
    const sign =
      ofMark(row) ??
      signFromOpening(table, amount, chain?.balances[row] ?? null) ??
      (side && (side === 'out' ? -1 : 1)) ??
      ofWord(row) ??
      null;
    return sign && sign * Math.abs(amount);
  });
  const open = signed.flatMap((amount, row) => (amount === null && amounts[row] ? [row] : []));
  const [only, another] = open;
  if (only === undefined) return [{ amounts: signed }];
  if (another !== undefined)
    throw new EkstreFormatError(
      `Tutarların işareti yok ve ${open.length} hareketin giriş mi çıkış mı olduğu bakiyeden anlaşılmıyor. Ekstreyi bankadan borç ve alacak sütunlarıyla ya da işaretli tutarlarla yeniden alın.`,
    );
  const size = Math.abs(amounts[only] ?? 0);
  return [size, -size].map((amount) => ({
    amounts: signed.with(only, amount),
    note: `${formatDate(table.rows[only]?.txDate)} hareketi ${amount > 0 ? 'hesaba giriş' : 'hesaptan çıkış'}`,
  }));
}

/** Where all others are receipts and nothing bears a sign, no balance tells whether the oldest movement is one, too. */
function oldestBySide(
  table: StatementTable,
  { columns: [column = -1, another], marks }: Source,
  { isNewestFirst, balances }: Chain,
  amounts: Amounts,
): { amounts: Amounts; note?: string }[] {
  const row = isNewestFirst ? amounts.length - 1 : 0;
  const [amount, balance] = [amounts[row], balances[row] ?? null];
  const isSigned =
    another !== undefined ||
    marks.some(sideOf) ||
    table.rows.some(({ cells }) => /[-+−(]|\d ?[BA]$/.test(cells[column] ?? ''));
  if (!amount || balance === null || isSigned) return [{ amounts }];
  const side = sideInWords(table.rows[row]?.cells.join(' ') ?? '');
  const sign = signFromOpening(table, amount, balance) ?? (side && (side === 'out' ? -1 : 1));
  if (sign) return [{ amounts: amounts.with(row, sign * amount) }];
  // A receipt, unless the account was overdrawn before it or its words speak of a payment.
  if (balance >= amount && !mayBePaid(table.rows[row]?.cells.join(' ') ?? '')) return [{ amounts }];
  return [amount, -amount].map((own) => ({
    amounts: amounts.with(row, own),
    note: `${formatDate(table.rows[row]?.txDate)} hareketi ${own > 0 ? 'hesaba giriş' : 'hesaptan çıkış'}`,
  }));
}

/** Where no balance proves the sides, words may. */
function withoutBalances(
  { titles, headings, rows, stated, isCard }: StatementTable,
  { columns, marks }: Source,
  amounts: Amounts,
): { amounts: Amounts; note?: string; isGuess?: boolean }[] {
  const [column = -1, another] = columns;
  const areDebits =
    another === undefined
      ? marks.every((mark) => /^(b|a|borc|alacak)$/.test(mark))
      : /borc/.test(valueKey(headings[column]));
  if (areDebits && areOfBooks(titles, rows, amounts))
    return [{ amounts: amounts.map((amount) => amount && -amount) }];
  if (another !== undefined) return [{ amounts }];
  const isSigned =
    isCard ||
    marks.some(sideOf) ||
    rows.some(({ cells }, row) => (amounts[row] ?? 0) < 0 || /[-+−(]/.test(cells[column] ?? ''));
  if (isSigned) return [{ amounts }];
  const plain = rows.map(({ cells }) => cells.filter((cell) => /\p{L}/u.test(cell)));
  return sidesByWords({
    amounts,
    rows: plain,
    headings,
    cells: rows.map(({ cells }) => cells),
    titles: titlesOfAmounts(titles, headings, column),
    stated,
  });
}

/** The sides that the proven rows teach: each word always stands with the same one. */
function signsByWords({ headings, rows }: StatementTable, { marks, columns }: Source, proven: Amounts) {
  const taught = proven.filter(Boolean).length;
  const lessonOf = (wordOf: (row: number) => string, mostWords: number, fewest = 0) => {
    const signs = new Map<string, number>();
    for (const [row, change] of proven.entries()) {
      if (!change) continue;
      const word = wordOf(row);
      if (signs.has(word) && signs.get(word) !== Math.sign(change)) return null;
      signs.set(word, Math.sign(change));
    }
    // Under two headings one side tells the other.
    const [only, another] = signs;
    if (columns.length === 2 && only && !another) signs.set(only[0] === 'in' ? 'out' : 'in', -only[1]);
    // So many rows beyond one for each word don't follow it by chance.
    return taught - signs.size >= fewest && new Set(signs.values()).size === 2 && signs.size <= mostWords
      ? (row: number) => signs.get(wordOf(row))
      : null;
  };
  const beside = lessonOf((row) => marks[row] ?? '', Number.POSITIVE_INFINITY);
  const lessons =
    beside || taught < FEWEST_TO_LEARN_FROM
      ? []
      : range(headings.length).flatMap((column) =>
          columns.includes(column)
            ? []
            : (lessonOf(
                (row) => valueKey(rows[row]?.cells[column]),
                MOST_WORDS_FOR_SIDES,
                OF_SIDES.test(foldText(headings[column] ?? '')) ? FEWEST_UNDER_SIDES : FEWEST_UNDER_OTHERS,
              ) ?? []),
        );
  return {
    ofMark: beside ?? (() => undefined),
    ofWord: (row: number) => {
      const signs = new Set(lessons.map((lesson) => lesson(row)));
      return signs.size === 1 ? [...signs][0] : undefined;
    },
  };
}

/** The oldest row follows the opening balance, if one stands above or below the table. */
function signFromOpening({ others }: StatementTable, amount: number, balance: number | null): number | null {
  if (balance === null) return null;
  const signs = [1, -1].filter((sign) => others.includes(balance - sign * Math.abs(amount)));
  return signs.length === 1 ? (signs[0] ?? null) : null;
}
