// One table may hold the movements of several accounts: one below the other, or side by side with a column that
// names them. Their balances tell it, since they run only within each of them.
import { normalizeText } from '../../../sheets/sheet.ts';
import { foldText } from '../../../text/folding.ts';
import { accountEndOf, ibanEndOf } from './parsed.ts';

export interface TableRow {
  rowNo: number;
  /** None for a row that is no movement. */
  txDate: string | null;
  cells: readonly string[];
  /** Why a dated row is no movement. */
  leftOut?: string;
}

/** Some of a table's rows, as long as they may be those of one account. */
export interface AccountPart {
  /** The account, where the file names it. */
  name: string;
  accountEnd: string | null;
  rows: readonly TableRow[];
}

const ACCOUNT_COLUMN = /^hesap (no|numarasi|kodu)$/;
const CURRENCY_COLUMN = /^(para birimi|doviz|doviz (cinsi|kodu|turu))$/;
/** A column with more of them rather names the other side of each movement. */
const MOST_ACCOUNTS = 10;
const ACCOUNT_LABEL = /\b(hesap no|hesap numarasi|iban)\b/;
const ACCOUNT_NUMBER = /\d[\d*X /-]{4,}\d/i;

/** What titles say of the account below them; none when they don't. */
function accountNamed(titles: readonly (readonly string[])[]): { name: string; number: string } | null {
  for (const cells of titles) {
    const name = normalizeText(cells.filter(Boolean).join(' '));
    const [number] = (ACCOUNT_LABEL.test(foldText(name)) && ACCOUNT_NUMBER.exec(name)) || [];
    if (number) return { name, number };
  }
  return null;
}

const partOf = (name: string, rows: readonly TableRow[], number = name): AccountPart => ({
  name,
  accountEnd: ibanEndOf(name) ?? accountEndOf(number),
  rows,
});

/** By the columns that name an account or its currency. */
function byColumn(
  headings: readonly string[],
  rows: readonly TableRow[],
  isInOneCurrency: boolean,
): AccountPart[] {
  const columns = headings.flatMap((heading, at) => {
    const text = foldText(heading);
    return ACCOUNT_COLUMN.test(text) || (!isInOneCurrency && CURRENCY_COLUMN.test(text)) ? [at] : [];
  });
  const movements = Map.groupBy(
    rows.filter(({ txDate }) => txDate),
    ({ cells }) => columns.map((column) => cells[column] ?? '').join(' '),
  );
  return Array.from(movements, ([name, own]) => partOf(name, own));
}

/** By the headings that are repeated above each account, or each page, with titles between. */
function byHeadings(
  titles: readonly (readonly string[])[],
  headings: readonly string[],
  rows: readonly TableRow[],
): AccountPart[] {
  const sections: { account: ReturnType<typeof accountNamed>; rows: TableRow[] }[] = [];
  let section = { account: accountNamed(titles), rows: [] as TableRow[] };
  sections.push(section);
  for (const row of rows) {
    section.rows.push(row);
    if (row.txDate || String(row.cells) !== String(headings)) continue;
    const below = section.rows.slice(section.rows.findLastIndex(({ txDate }) => txDate) + 1);
    section = { account: accountNamed(below.map(({ cells }) => cells)) ?? section.account, rows: [] };
    sections.push(section);
  }
  const filled = sections.filter((own) => own.rows.some(({ txDate }) => txDate));
  if (!filled.every(({ account }) => account))
    return filled.map((own, at) => partOf(`${at + 1}. tablo`, own.rows, ''));
  return Array.from(
    Map.groupBy(filled, ({ account }) => account?.number),
    ([number, own]) =>
      partOf(
        own[0]?.account?.name ?? '',
        own.flatMap((page) => page.rows),
        number,
      ),
  );
}

/** By whatever column parts the movements so that the balances run within each part. */
function byBalances(
  headings: readonly string[],
  rows: readonly TableRow[],
  runs: (rows: readonly TableRow[]) => boolean,
): AccountPart[] {
  const dated = rows.filter(({ txDate }) => txDate);
  for (const column of headings.keys()) {
    const names = new Set(dated.map(({ cells }) => cells[column] ?? ''));
    if (names.size < 2 || names.size > MOST_ACCOUNTS || names.has('')) continue;
    const parts = Array.from(names, (name) => dated.filter(({ cells }) => cells[column] === name));
    if (parts.every((own) => own.length > 1 && runs(own)))
      return parts.map((own) => partOf(own[0]?.cells[column] ?? '', own));
  }
  return [];
}

const MAYBE_OWN = /^(iban|banka( adi)?|hesap( adi)?|banka hesabi)$/;

/** Without balances nothing tells whether a column names the accounts that moved or those on the other side. */
export function severalAccounts(headings: readonly string[], rows: readonly TableRow[]): string[] {
  return headings.flatMap((heading, column) => {
    if (!MAYBE_OWN.test(foldText(heading))) return [];
    const dated = rows.filter(({ txDate }) => txDate);
    const sizes = [...Map.groupBy(dated, ({ cells }) => cells[column] ?? '').values()];
    const areOwn = sizes.length > 1 && sizes.length <= MOST_ACCOUNTS && sizes.every((own) => own.length > 1);
    return areOwn
      ? [
          `“${heading}” sütununda ${sizes.length} ayrı hesap ya da banka yazıyor; bütün satırlar seçtiğiniz hesabın hareketi sayıldı. Dosya birden fazla hesabın hareketlerini içeriyorsa her hesabı ayrı yükleyin.`,
        ]
      : [];
  });
}

interface Table {
  titles: readonly (readonly string[])[];
  headings: readonly string[];
  rows: readonly TableRow[];
  /** The heading of the amounts names their currency. */
  isInOneCurrency: boolean;
}

/** The accounts of a table whose balances don't run as a whole, as `runs` tells of some rows; none when it holds one. */
export function accountsOf(
  { titles, headings, rows, isInOneCurrency }: Table,
  runs: (rows: readonly TableRow[]) => boolean,
): AccountPart[] {
  const inColumn = byColumn(headings, rows, isInOneCurrency);
  const stacked = byHeadings(titles, headings, rows);
  if (runs(rows)) return [];
  if (inColumn.length < 2 && stacked.length < 2) return byBalances(headings, rows, runs);
  if (inColumn.length > 1 && inColumn.length <= MOST_ACCOUNTS) return inColumn;
  const areAccounts = stacked[0]?.accountEnd || stacked.every((part) => runs(part.rows));
  return stacked.length > 1 && areAccounts ? stacked : [];
}
