/*
 * Picks the three section totals and the opening and closing cash out of a cash-flow statement by
 * the wording of its rows. `parseNakitTablosu` reduces the table to texts with one amount each,
 * then runs the tests of `SEARCHES` over them. What isn't found stays null and adds its sentence
 * to `uyarilar`.
 */
import type { Decimal } from '../../../money/decimal.ts';
import { amountIn } from '../../../sheets/list-cells.ts';
import type { Row } from '../../../sheets/sheet.ts';
import { rowText } from './table-text.ts';

const CASH_AMOUNTS = ['faaliyet', 'yatirim', 'finansman', 'donemBasiNakit', 'donemSonuNakit'] as const;
type CashAmount = (typeof CASH_AMOUNTS)[number];

/** The section totals of a cash-flow statement. */
export type CashTable = Record<CashAmount, Decimal | null> & {
  /** One sentence for each amount that was not found. */
  uyarilar: string[];
};

type RowTest = (text: string) => boolean;

const has =
  (phrase: string): RowTest =>
  (text) =>
    text.includes(phrase);

/**
 * The second phrase must begin behind the end of the first: "donem basi nakit" passes for "donem
 * basi" and "nakit", "nakit donem basi" doesn't. Where both orders occur, two tests are combined
 * with `any`.
 */
const inOrder =
  (first: string, second: string): RowTest =>
  (text) => {
    const start = text.indexOf(first);
    return start >= 0 && text.includes(second, start + first.length);
  };

const any =
  (...tests: RowTest[]): RowTest =>
  (text) =>
    tests.some((test) => test(text));

interface Search {
  /** A later test counts only when the earlier ones found nothing in the whole table. */
  tests: readonly RowTest[];
  missing: string;
}

/**
 * Strict wordings come first, looser ones after them. The phrases are compared literally with what
 * `rowText` returns, so they must keep its spelling.
 */
const SEARCHES: Readonly<Record<CashAmount, Search>> = {
  faaliyet: {
    tests: [
      any(
        inOrder('isletme faaliyet', 'net nakit'),
        inOrder('faaliyetlerden saglanan', 'nakit'),
        inOrder('faaliyetlerden elde edilen', 'nakit'),
      ),
      (text) => text.includes('isletme faaliyet') && !text.includes('yatirim') && !text.includes('finansman'),
    ],
    missing: 'İşletme faaliyetleri net nakdi satırı bulunamadı.',
  },
  yatirim: {
    tests: [inOrder('yatirim faaliyet', 'net nakit'), has('yatirim faaliyet')],
    missing: 'Yatırım faaliyetleri satırı bulunamadı.',
  },
  finansman: {
    tests: [inOrder('finansman faaliyet', 'net nakit'), has('finansman faaliyet')],
    missing: 'Finansman faaliyetleri satırı bulunamadı.',
  },
  donemBasiNakit: {
    tests: [any(inOrder('donem basi', 'nakit'), inOrder('nakit', 'donem basi'))],
    missing: 'Dönem başı nakit satırı bulunamadı.',
  },
  donemSonuNakit: {
    tests: [any(inOrder('donem sonu', 'nakit'), inOrder('nakit', 'donem sonu'))],
    missing: 'Dönem sonu nakit satırı bulunamadı.',
  },
};

/**
 * Reads from the right, so of several amounts in a row the last column's counts. A zero is an
 * amount, too, and ends the search.
 */
function lastAmount(row: Row): Decimal | null {
  for (let column = row.length - 1; column >= 0; column--) {
    const amount = amountIn(row[column]);
    if (amount) return amount;
  }
  return null;
}

export function parseNakitTablosu(rows: readonly Row[]): CashTable {
  const amountRows = rows.flatMap((row) => {
    const amount = lastAmount(row);
    const text = rowText(row);
    // Corrections of the profit name the other sections.
    return amount && !text.includes('duzeltme') ? [{ text, amount }] : [];
  });
  // Tests form the outer loop: a strict match far down the table beats a loose one at its top.
  // Within one test the uppermost row wins.
  const find = ({ tests }: Search) => {
    for (const test of tests) {
      const row = amountRows.find(({ text }) => test(text));
      if (row) return row.amount;
    }
    return null;
  };
  const table: CashTable = {
    faaliyet: find(SEARCHES.faaliyet),
    yatirim: find(SEARCHES.yatirim),
    finansman: find(SEARCHES.finansman),
    donemBasiNakit: find(SEARCHES.donemBasiNakit),
    donemSonuNakit: find(SEARCHES.donemSonuNakit),
    uyarilar: [],
  };
  // Amounts of zero are objects and so not reported; the sentences follow the order of
  // `CASH_AMOUNTS`.
  table.uyarilar = CASH_AMOUNTS.filter((amount) => !table[amount]).map((amount) => SEARCHES[amount].missing);
  return table;
}
