// Printed ledgers name an account once, in a row of its own above its movements.
import { type Cell, normalizeText, type Row } from '../../sheets/sheet.ts';
import { foldChars } from '../../text/folding.ts';
import type { LedgerField, LedgerMapping } from './layout.ts';

export interface LedgerAccount {
  accountCode: string | null;
  accountName: string | null;
  counterpartyCode: string | null;
  counterpartyName: string | null;
}

/** "Hesap Kodu:", "Muavin Hesap", "Cari Hesap Kodu ve Adı" */
const CODE_LABEL =
  /^(?:(?:ana|alt|yardimci|muavin|detay|cari|musteri|satici) )*(?:hesap|hesabi|cari|kod|kodu)(?: (?:kodu?|no|numarasi|ve|adi|unvani))*(?: ?[:=-] ?| |$)/;
const NAME_LABEL = /^(?:(?:cari|musteri|satici) )?(?:(?:hesap|hesabin) )?(?:adi|ismi|unvani?)(?: ?[:=-] ?|$)/;
/** "120.01.001", "120 01 001", "120-1"; behind it nothing or the account's name. */
const ACCOUNT_CODE = /^[1-9]\d\d(?:(?:\.[\p{L}\d]+)+|([-/ ])\d+(?:\1\d+)*)?(?=$|[\s:(/–-])/u;
/** "120 A01", "120-A01" between its label and the next, or the cell's end: elsewhere "A01" might begin the name. Of folded text. */
const LETTERED_CODE =
  /^[1-9]\d\d(?:[-/ ][a-z]*\d[a-z\d]*)+(?=$| (?:(?:cari|musteri|satici|hesap) )?(?:adi|ismi|unvani?) ?[:=])/;
/** Any other, where a label says that it is one. */
const LABELLED_CODE = /^[^\s:]*\d[^\s:]*|^[^\s:]{2,}$/;
/** A number has no second point, unless groups of three digits stand between them. */
const CERTAIN_CODE = /^(?!\d{3}(?:\.\d{3})+$)\d{3}(?:[.\-/ ][\p{L}\d]+){2,}$/u;

const isFilled = (cell: Cell) => /[\p{L}\d]/u.test(normalizeText(cell));

/** The first name in what stands behind a code; a text with a colon is another heading. */
function nameIn(texts: readonly string[]): string | null {
  const names = texts.map((text) => {
    const plain = text.replace(/^[\s:(/–-]+/, '');
    return plain.slice(NAME_LABEL.exec(foldChars(plain))?.[0].length ?? 0);
  });
  return names.find((name) => /\p{L}{2}/u.test(name) && !name.includes(':')) ?? null;
}

/** "120.01 Çelik Yapı": the code and the name, where one column holds both. */
export function codeAndNameIn(text: string): { code: string; name: string } | null {
  const code = ACCOUNT_CODE.exec(text)?.[0];
  const name = code && nameIn([text.slice(code.length)]);
  return name ? { code, name } : null;
}

export const beginsWithCode = (text: string): boolean => ACCOUNT_CODE.test(text);

/** Where a bare code can't be an amount, a document or the second line of a description. */
function standsAlone(row: Row, column: number, mapping: LedgerMapping): boolean {
  const isAt = (field: LedgerField) => mapping[field] === column;
  const amounts = [mapping.debit, mapping.credit, mapping.amount];
  const hasAmount = amounts.some((at) => at !== undefined && normalizeText(row[at]) !== '');
  return !amounts.includes(column) && !isAt('description') && !(isAt('documentNo') && hasAmount);
}

/** The account that a row without a date names for the rows below it. */
export function accountOfRow(row: Row, mapping: LedgerMapping): LedgerAccount | null {
  const [first = '', ...others] = row.filter(isFilled).map(normalizeText);
  const label = CODE_LABEL.exec(foldChars(first))?.[0] ?? '';
  const text = first.slice(label.length) || (others.shift() ?? '');
  const isLabelled = /\b(kod|no|num)/.test(label);
  const lettered = isLabelled || nameIn(others) ? LETTERED_CODE.exec(foldChars(text))?.[0] : undefined;
  const own = lettered ? text.slice(0, lettered.length) : ACCOUNT_CODE.exec(text)?.[0];
  const code = own ?? (isLabelled ? LABELLED_CODE.exec(text)?.[0] : undefined);
  if (!code) return null;
  const name = nameIn([text.slice(code.length), ...others]);
  if (!label) {
    // Each line that has its own code is told by its column.
    if (mapping.accountCode !== undefined || !standsAlone(row, row.findIndex(isFilled), mapping)) return null;
    if (!name && !CERTAIN_CODE.test(code)) return null;
  }
  return !own && /^(cari|musteri|satici)/.test(label)
    ? { accountCode: null, accountName: null, counterpartyCode: code, counterpartyName: name }
    : { accountCode: code, accountName: name, counterpartyCode: null, counterpartyName: null };
}

/** The account with its name, when the row below its code has it: "Hesap Adı: Çelik Yapı". */
export function withNameOfRow(account: LedgerAccount | undefined, row: Row): LedgerAccount | undefined {
  if (!account || account.accountName) return account;
  const [first = '', ...others] = row.filter(isFilled).map(normalizeText);
  return NAME_LABEL.test(foldChars(first))
    ? { ...account, accountName: nameIn([first, ...others]) }
    : account;
}

/** The account whose movements begin below the given rows. */
export function accountAbove(rows: readonly Row[], mapping: LedgerMapping): LedgerAccount | undefined {
  let account: LedgerAccount | undefined;
  for (const row of rows) account = accountOfRow(row, mapping) ?? withNameOfRow(account, row);
  return account;
}
