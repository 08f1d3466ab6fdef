import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';

/** In the order in which a heading is offered to them. */
export const MIZAN_COLUMNS = [
  'code',
  'name',
  'side',
  'openingDebit',
  'openingCredit',
  'debitBalance',
  'creditBalance',
  'debit',
  'credit',
] as const;
export type MizanColumn = (typeof MIZAN_COLUMNS)[number];
/** Column indexes from 0. */
export type MizanColumns = { [column in MizanColumn]?: number };

export interface MizanHeader {
  /** From 1; of a heading written over two rows the lower one. */
  rowNo: number;
  columns: MizanColumns;
  /** What stands above each column, of both rows where it is written over two. */
  headings: Row;
}

const HEADER_SEARCH_ROWS = 15;
/** Below a long list of filters, where account codes show which row heads them. */
const CODED_SEARCH_ROWS = 60;
/** An account, or a class or group above it. */
const CHART_CODE = /^[1-9](\d|\d\d([^\d].*|\d*))?$/;
/** Longer texts are titles and notes; they would also make the patterns slow. */
const LONGEST_HEADING = 80;

/** The texts are folded and hold letters, digits and single spaces only. */
export const HEADER_PATTERNS: Readonly<Record<MizanColumn, readonly RegExp[]>> = {
  code: [
    /\b(hesap|hes|hs|muhasebe|muh) (kod|kd|no|num)/,
    /^(kod|kodu|hesap)$/,
    /^(defteri )?kebir( \w+)?$/,
    /^ana hesap( \w+)?$/,
  ],
  name: [
    /\b(hesap|hesabin|hes|hs|muhasebe|muh) (adi?\b|isi?m|aciklama|tanim|unvan)/,
    /^(adi?|isim|ismi)$/,
    /^(aciklama|tanim|unvan)/,
  ],
  side: [/^(bakiye )?b a$/, /^bakiye (turu|tipi|yonu)$/],
  openingDebit: [/\bborc/, /^(?!.*\balacak)/],
  openingCredit: [/\balacak/],
  debitBalance: [/\bborc.* (bakiye|kalan)/, /\b(bakiye|kalan).* (borc|b$)/, /^b (bakiye|kalan)/, /^bakiye$/],
  creditBalance: [/\balacak.* (bakiye|kalan)/, /\b(bakiye|kalan).* (alacak|a$)/, /^a (bakiye|kalan)/],
  debit: [/^(?!.*\b(bakiye|kalan|alacak)).*\bborc/],
  credit: [/^(?!.*\b(bakiye|kalan|borc)).*\balacak/],
};

const OTHER_CURRENCY =
  /\b(doviz\w*|usd|eur|euro|gbp|dolar\w*|yabanci para\w*|(raporlama|grup|sunum|fonksiyonel) (para|borc|alacak|bakiye))\b/;
const LIRA = /\b(tl|try|yerel|ulusal|milli|sirket para|defter para)\b/;
/** Amounts of an earlier period, in another unit, or planned ones. */
const OTHER_AMOUNTS =
  /\b(onceki|gecmis|gecen|miktar\w*|adet|adedi|butce\w*|hedef\w*|sapma\w*|fark\w*|degisim\w*|limit\w*|ortalama)\b/;
/** Such a heading names an opening balance or nothing. */
const OPENING = /\b(devir|devreden|acilis|donem basi|01 01 20\d\d)\b(?!.*\b31 12)/;

/** Numbers that are no amounts. */
const COUNTS =
  /\b(adet|adedi|sayi|sayisi|miktar\w*|oran\w*|pay|payi|yuzde\w*|kur|kuru|sira|seviye\w*|duzey\w*|kirilim|vade\w*|gun|no|nosu|numara\w*|kod|kodu|satir|tarih\w*|vergi no|telefon)\b/;

export const isAmountHeading = (heading: string): boolean =>
  !COUNTS.test(heading) || /\b(tl|try|borc|alacak|bakiye|tutar)/.test(heading);

const isOtherAmount = (text: string) =>
  OTHER_AMOUNTS.test(text) || (OTHER_CURRENCY.test(text) && !LIRA.test(text));

const CLOSING = /\b(donem sonu|kapanis|bakiye\w*|kalan|31 12 20\d\d)\b/;

export const namesClosing = (heading: string): boolean => CLOSING.test(heading);
export const namesLira = (heading: string): boolean => LIRA.test(heading);
export const namesOpening = (heading: string): boolean => OPENING.test(heading) || /\bonceki\b/.test(heading);

/** Old books, reports for foreign owners and tables of databases say the same in other words. */
const OTHER_WORDS: readonly (readonly [RegExp, string])[] = [
  [/\bhesap(?=(kod|ad|no|isim|ism)[a-z]*\b)/g, 'hesap '],
  [/\b(borc|alacak)(?=(bakiye|toplam|tutar))/g, '$1 '],
  [/\b(bakiye|toplam)(?=(borc|alacak)\b)/g, '$1 '],
  [/\b(zimmet|debit)\b/g, 'borc'],
  [/\b(matlup|credit)\b/g, 'alacak'],
  [/\baccount (code|no|number)\b/g, 'hesap kodu'],
  [/\baccount (name|description)\b/g, 'hesap adi'],
  [/\bbalance\b/g, 'bakiye'],
  [/\bopening\b/g, 'acilis'],
  [/\bclosing\b/g, 'kapanis'],
];

/** "B O R Ç", "H E S A P  K O D U" */
const withoutGaps = (text: string): string =>
  text.replace(/(?<!\S)\p{L}(?: \p{L}){2,}(?!\S)/gu, (letters) => letters.replaceAll(' ', ''));

export function headingText(cell: Cell): string {
  const text = cellText(cell);
  if (text.length > LONGEST_HEADING) return '';
  const folded = foldChars(withoutGaps(text))
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();
  return OTHER_WORDS.reduce((heading, [word, own]) => heading.replace(word, own), folded);
}

const TURNOVER = /\b(borc|alacak)/;
const TOTAL = /\b(toplam|genel|kumulatif)/;

/**
 * Without balances the turnovers must hold the whole period: where a month's stand beside the totals up to its end, only
 * the totals do.
 */
function wholeTurnovers(headings: readonly string[]): readonly string[] {
  const totals = headings.filter((text) => TOTAL.test(text));
  const hasBoth = ['borc', 'alacak'].every((side) => totals.some((text) => text.includes(side)));
  if (!hasBoth || headings.some((text) => /\b(bakiye|kalan)/.test(text))) return headings;
  return headings.map((text) =>
    TURNOVER.test(text) && !TOTAL.test(text) && !OPENING.test(text) ? '' : text,
  );
}

/** Of "2024 Borç" beside "2025 Borç" only the later year is the trial balance's own. */
function ofLatestYear(headings: readonly string[]): readonly string[] {
  const yearOf = (text: string) =>
    OPENING.test(text)
      ? undefined
      : text
          .match(/\b20\d\d\b/g)
          ?.map(Number)
          .at(-1);
  const latest = Math.max(...headings.map((text) => yearOf(text) ?? 0));
  return headings.map((text) => ((yearOf(text) ?? latest) < latest ? '' : text));
}

/** Headings of amounts that are none of the trial balance's own are left out. */
export const ownHeadings = (row: Row): readonly string[] =>
  wholeTurnovers(ofLatestYear(row.map(headingText).map((text) => (isOtherAmount(text) ? '' : text))));

/** Each heading takes the first free column key that it matches. */
export function detectHeaderInRow(row: Row): MizanColumns {
  const columns: MizanColumns = {};
  for (const [index, text] of ownHeadings(row).entries()) {
    if (!text) continue;
    const isOpening = OPENING.test(text);
    const key = MIZAN_COLUMNS.find(
      (column) =>
        column.startsWith('opening') === isOpening &&
        columns[column] === undefined &&
        HEADER_PATTERNS[column].some((pattern) => pattern.test(text)),
    );
    if (key) columns[key] = index;
  }
  return columns;
}

/** "Bakiye" merged above "Borç" and "Alacak" reads as "Bakiye Borç" and "Bakiye Alacak". */
function stackedHeadings(upper: Row, lower: Row): Row {
  let group = '';
  return Array.from({ length: Math.max(upper.length, lower.length) }, (_, index) => {
    const above = cellText(upper[index]);
    const own = cellText(lower[index]);
    group = above || group;
    return own ? `${group} ${own}` : above;
  });
}

const keyCount = (columns: MizanColumns) => Object.keys(columns).length;

/** "Borç | Alacak | Borç | Alacak": only the row above tells which are meant. */
const isRepeated = (row: Row) => {
  const texts = row.map(headingText).filter((text) => TURNOVER.test(text));
  return new Set(texts).size < texts.length;
};

const isMizanHeader = ({ code, debit, debitBalance }: MizanColumns) =>
  code !== undefined && (debit !== undefined || debitBalance !== undefined);

function headerAt(rows: readonly Row[], index: number): Omit<MizanHeader, 'rowNo'> {
  const row = rows[index] ?? [];
  const own = detectHeaderInRow(row);
  const above = rows[index - 1];
  if (!above) return { columns: own, headings: row };
  const headings = stackedHeadings(above, row);
  const stacked = detectHeaderInRow(headings);
  const gain = keyCount(stacked) - keyCount(own);
  return gain > 0 || (gain === 0 && isRepeated(row))
    ? { columns: stacked, headings }
    : { columns: own, headings: row };
}

/** Whether account codes stand below the heading, so that the figures tell the columns. */
function isAboveCodes(rows: readonly Row[], index: number, column: number): boolean {
  const codes = rows.slice(index + 1).flatMap((row) => cellText(row[column]) || []);
  return codes.filter((code) => CHART_CODE.test(code)).length * 2 > codes.length;
}

/** The fullest heading above account codes; a filter may name them, too. */
function headerAboveCodes(rows: readonly Row[]): MizanHeader | undefined {
  let best: MizanHeader | undefined;
  for (let index = 0; index < Math.min(rows.length, CODED_SEARCH_ROWS); index++) {
    const found = headerAt(rows, index);
    const { code } = found.columns;
    if (code === undefined || (best && keyCount(found.columns) <= keyCount(best.columns))) continue;
    if (!isAboveCodes(rows, index, code)) continue;
    const below = rows[index + 1] ?? [];
    const isStacked = !cellText(below[code]) && below.some((cell) => TURNOVER.test(headingText(cell)));
    best = isStacked
      ? { rowNo: index + 2, columns: found.columns, headings: stackedHeadings(rows[index] ?? [], below) }
      : { rowNo: index + 1, ...found };
  }
  return best;
}

/** With `byCodes` it is enough that the heading of the codes is known. */
export function detectMizanHeader(rows: readonly Row[], byCodes = false): MizanHeader | undefined {
  const coded = byCodes ? headerAboveCodes(rows) : undefined;
  if (coded) return coded;
  const last = Math.min(rows.length, HEADER_SEARCH_ROWS);
  let best: MizanHeader | undefined;
  for (let index = 0; index < last; index++) {
    // Filters may name a column above the headings, but never below the first account.
    if (best && CHART_CODE.test(cellText(rows[index]?.[best.columns.code ?? 0]))) break;
    const found = headerAt(rows, index);
    if (isMizanHeader(found.columns) && keyCount(found.columns) > (best ? keyCount(best.columns) : 0))
      best = { rowNo: index + 1, ...found };
  }
  return best;
}
