import { amountIn } from '../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../sheets/sheet.ts';
import { formatInteger } from '../../../text/display.ts';
import { rowText } from './table-text.ts';

export type TableType = 'NAKIT' | 'MIZAN' | 'SMM' | 'BILANCO_GT' | 'BILINMIYOR';

export interface TableTypeGuess {
  tur: TableType;
  /** Why, for the user. */
  ipuclari: string[];
}

const HEAD_ROWS = 60;
const FEWEST_CODED_ROWS = 5;

const CASH_PHRASES = [
  'isletme faaliyet',
  'yatirim faaliyet',
  'finansman faaliyet',
  'nakit ve nakit benzerleri',
];
/** Audited income statements have "Yatırım faaliyetlerinden gelirler", and their balance sheets cash and its equivalents. */
const OF_INCOME = /faaliyet\w* (elde edilen |diger )?(gelir|gider|kar|zarar)/;
/** The title of a cash-flow statement, or its first section. */
export const opensCashFlow = (text: string): boolean =>
  /^\W*nakit akis\w* tablo|(isletme|yatirim|finansman) faaliyet\w* .*nakit/.test(text) &&
  !OF_INCOME.test(text);
const COST_PHRASES = [
  'direkt ilk madde',
  'direkt iscilik',
  'genel uretim',
  'satilan mamul',
  'ticari mal',
  'yari mamul',
];
const STATEMENT_PHRASES = [
  'donen varlik',
  'duran varlik',
  'kisa vadeli',
  'ozkaynak',
  'brut satis',
  'net satis',
  'faaliyet kar',
];

const guess = (tur: TableType, hint: string): TableTypeGuess => ({ tur, ipuclari: [hint] });

const isCodedRow = (row: Row) => /^\d{3}(?:[. ]|$)/.test(cellText(row[0]));

/** Turnovers beside balances; a statement has an amount for each of two periods at most. */
const MIZAN_AMOUNTS = 3;

/** Whether the accounts have more amounts than a statement: without headings nobody knows which is the balance. */
export function hasMizanColumns(rows: readonly Row[]): boolean {
  const coded = rows.filter(isCodedRow);
  const wide = coded.filter((row) => row.slice(1).filter((cell) => amountIn(cell)).length >= MIZAN_AMOUNTS);
  return wide.length * 2 > coded.length;
}

/** What a table without the headings of a trial balance looks like. */
export function detectTableType(rows: readonly Row[]): TableTypeGuess {
  const head = rows.slice(0, HEAD_ROWS).map(rowText);
  const text = head.join('\n');
  const count = (phrases: readonly string[]) => phrases.filter((phrase) => text.includes(phrase)).length;
  const codedRows = rows.filter(isCodedRow).length;

  const cashText = head.filter((row) => !OF_INCOME.test(row)).join('\n');
  const cash = CASH_PHRASES.filter((phrase) => cashText.includes(phrase)).length;
  if (cash >= 2) return guess('NAKIT', `nakit akış kalıbı (${cash} bölüm etiketi)`);
  const hasSides = head.some((row) => row.includes('borc') && row.includes('alacak'));
  if (hasSides && codedRows >= FEWEST_CODED_ROWS)
    return guess('MIZAN', `mizan kalıbı (borç/alacak başlığı + ${codedRows} kodlu satır)`);
  const cost = count(COST_PHRASES);
  if (cost >= 3 && text.includes('maliyet'))
    return guess('SMM', `satışların maliyeti kalıbı (${cost} etiket)`);
  const statement = count(STATEMENT_PHRASES);
  if (statement >= 2) return guess('BILANCO_GT', `bilanço/gelir tablosu kalıbı (${statement} etiket)`);
  if (codedRows >= FEWEST_CODED_ROWS)
    return guess('MIZAN', `${formatInteger(codedRows)} hesap kodlu satır (başlıksız mizan olabilir)`);
  return guess('BILINMIYOR', 'bilinen tablo kalıplarından hiçbiriyle eşleşmedi');
}
