// Reads a staff list from a spreadsheet. A cell that can't be read leaves its row out; it never becomes zero.
import { type StaffRow, wageMinor } from '../../contracts/bordro/inputs.ts';
import { ZERO } from '../../money/decimal.ts';
import { sumMinor, toMinor } from '../../money/minor.ts';
import { bestSheetLayout, hasAmounts, unreadSheetsWarning } from '../../sheets/best-sheet.ts';
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { isTotalRow, totalDoubts } from '../../sheets/list-total.ts';
import {
  type Cell,
  cellText,
  isEmptyRow,
  normalizeText,
  type Row,
  type SheetData,
} from '../../sheets/sheet.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import type { TreasuryKind } from '../kinds.ts';

/** Headings come in the possessive, short or long: each word counts as its plain form, and some say nothing. */
const PLAIN_WORDS: Readonly<Record<string, string>> = {
  adi: 'ad',
  isim: 'ad',
  ismi: 'ad',
  soyadi: 'soyad',
  soyisim: 'soyad',
  soyismi: 'soyad',
  adsoyad: 'ad soyad',
  ucreti: 'ucret',
  maasi: 'maas',
  tutari: 'tutar',
  kazanci: 'kazanc',
  gunu: 'gun',
  gunleri: 'gun',
  calisilan: 'calisma',
  calistigi: 'calisma',
  odemesi: 'odeme',
  odemeler: 'odeme',
  odemeleri: 'odeme',
  primi: 'prim',
  ikramiyesi: 'ikramiye',
  kum: 'kumulatif',
  kumule: 'kumulatif',
  onceki: 'devreden',
  g: 'gelir',
  v: 'vergi',
  m: 'matrah',
  gvm: 'gelir vergi matrah',
  gel: 'gelir',
  ver: 'vergi',
  verg: 'vergi',
  vergisi: 'vergi',
  gv: 'gelir vergi',
  mat: 'matrah',
  matrahi: 'matrah',
  indirimi: 'indirim',
  tesviki: 'tesvik',
  engel: 'engellilik',
  engelli: 'engellilik',
  sakatlik: 'engellilik',
  derecesi: 'derece',
  ssk: 'sgk',
  ...Object.fromEntries(
    ['ve', 'tl', 'try', 'aylik', 'aylar', 'sayisi', 'personelin', 'calisanin'].map((word) => [word, '']),
  ),
};

/** What a list may pay on top of the wage. Of each kind one column counts: hours may stand beside their pay. */
const EXTRA_KINDS = [
  ['ek odeme'],
  ['prim ikramiye', 'prim ikramiye bu nitelikteki istihkak', 'prim'],
  ['ikramiye'],
  ['fazla mesai tutar', 'fazla mesai ucret', 'fazla mesai'],
];

/** For each field its headings in plain words, the surest first. */
const HEADER_ALIASES = {
  name: ['ad soyad', 'soyad ad', 'personel', 'calisan', 'sigortali', 'isci'],
  firstName: ['ad'],
  surname: ['soyad'],
  gross: [
    'brut ucret',
    'brut maas',
    'brut',
    'brut tutar',
    'brut kazanc',
    'brut ucret tutar',
    'brut maas tutar',
    'ucret',
    'maas',
    'ucret tutar',
    'maas tutar',
    'hak edilen brut ucret',
    'hak edilen brut',
    'hak edilen ucret',
  ],
  extra: EXTRA_KINDS.flat(),
  carried: ['devreden ek odeme', 'devreden prim ikramiye', 'devreden ikramiye', 'devreden prim matrah'],
  cumulative: ['kumulatif gelir vergi matrah', 'kumulatif vergi matrah', 'kumulatif matrah', 'kumulatif'],
  days: ['prim gun', 'prim odeme gun', 'gun', 'calisma gun', 'ucret odenen gun'],
  treasury: ['hazine indirim', 'hazine', 'indirim', 'tesvik'],
  disability: ['engellilik derece', 'engellilik'],
  sgdp: ['sgdp', 'emekli', 'emekli sgdp'],
} satisfies Record<string, string[]>;
type Field = keyof typeof HEADER_ALIASES;
const FIELDS = Object.keys(HEADER_ALIASES) as Field[];

/** Titles, the company's name and the period may stand above the headings. */
const HEADER_SEARCH_ROWS = 20;

/** "Devreden SGK matrahı" is no income-tax base. */
const CARRIED_PREMIUM_BASE = /^(devreden|devir) .*\b(sgk|ssk|pek|spek|prime esas)\b.*/;

const plainHeader = (header: Cell) =>
  normalizeImportText(header)
    .replace(CARRIED_PREMIUM_BASE, 'devreden prim matrah')
    .split(' ')
    .flatMap((word) => PLAIN_WORDS[word] ?? word)
    .filter(Boolean)
    .join(' ')
    // It says nothing in "SGK günü"; but "SGK primi" is no bonus, and the "SGK matrahı" not the tax's.
    .replace(/\bsgk (?!.*\b(prim|matrah)$)/, '')
    // "Personel adı", "Çalışanın brüt ücreti"; but not "İşçi primi".
    .replace(/^(personel|calisan|sigortali|isci) (?=.)(?!prim$)/, '')
    // "Devreden matrah", "Önceki aylar küm. matrahı"
    .replace(/^devreden (kumulatif )?(?=(gelir )?(vergi )?matrah$)/, 'kumulatif ');

/** Where each field's column is; of several that would do, the one with the surest heading. */
function columnsOf(row: Row): Columns {
  const headers = row.map(plainHeader);
  return Object.fromEntries(
    FIELDS.flatMap((field) => {
      const alias = HEADER_ALIASES[field].find((text) => headers.includes(text));
      return alias ? [[field, headers.indexOf(alias)]] : [];
    }),
  );
}

/** In a payslip list the column tells how much the discount was, not which. */
function holdsAmounts(rows: readonly Row[], column = -1): boolean {
  const amounts = rows.flatMap((row) => (cellText(row[column]) ? readNumber(row[column]) : []));
  return amounts.every(({ error }) => !error) && amounts.some(({ value }) => value?.gt(1));
}

type Columns = Partial<Record<Field, number>>;

const readerOf =
  (row: Row, columns: Columns) =>
  (field: Field): Cell =>
    row[columns[field] ?? -1] ?? null;

const amountIn = (row: Row, column: number) => readNumber(row[column]).value ?? ZERO;
const sumIn = (row: Row, columns: readonly number[]) =>
  columns.reduce((sum, column) => sum.plus(amountIn(row, column)), ZERO);

/** The columns of what is paid on top; one that holds the others' sum stands for them. */
function extraColumns([headings = [], ...rows]: readonly Row[]): readonly number[] {
  const plain = headings.map(plainHeader);
  const columns = EXTRA_KINDS.flatMap((names) => {
    const name = names.find((one) => plain.includes(one));
    return name && !(name === 'ikramiye' && plain.includes('prim ikramiye')) ? plain.indexOf(name) : [];
  });
  const total = columns.find((column) =>
    rows.every((row) => amountIn(row, column).times(2).equals(sumIn(row, columns))),
  );
  return total === undefined ? columns : [total];
}

/**
 * A payslip list may give the wage, what was paid on top of it, and as "brüt" both together. Where that adds up for
 * everybody, the gross wage is the first of them.
 */
function wageWithinGross(
  [headings = [], ...rows]: readonly Row[],
  columns: Columns,
  extras: readonly number[],
): number | null {
  const { gross = -1 } = columns;
  const staff = rows.flatMap((row) => {
    const name = nameOf(readerOf(row, columns));
    const paid = amountIn(row, gross);
    const extra = sumIn(row, extras);
    return name && paid.gt(0) && !isTotalRow(row, name) ? { row, extra, wage: paid.minus(extra) } : [];
  });
  if (!staff.some(({ extra }) => extra.gt(0))) return null;
  const wage = headings.findIndex((_, column) =>
    staff.every((one) => amountIn(one.row, column).equals(one.wage)),
  );
  return wage < 0 ? null : wage;
}

function layoutOf(rows: readonly Row[]) {
  const layouts = rows.slice(0, HEADER_SEARCH_ROWS).map((row, headerRow) => {
    // Where headings take two rows, a cell of the lower one may be empty.
    const above = rows[headerRow - 1] ?? [];
    const width = Math.max(row.length, above.length);
    const whole = Array.from({ length: width }, (_, at) => (cellText(row[at]) ? row[at] : above[at]));
    const headings = Object.keys(columnsOf(row)).length ? whole : row;
    const columns = columnsOf(headings);
    return { headerRow, headings, columns, matchedCount: Object.keys(columns).length };
  });
  const best = layouts
    .filter(({ columns }) => columns.gross !== undefined)
    .sort((a, b) => b.matchedCount - a.matchedCount)[0];
  if (!best) return null;
  if (holdsAmounts(rows.slice(best.headerRow + 1), best.columns.treasury)) delete best.columns.treasury;
  const table = [best.headings, ...rows.slice(best.headerRow + 1)];
  const extras = extraColumns(table);
  const wage = wageWithinGross(table, best.columns, extras);
  return { ...best, extras, columns: wage === null ? best.columns : { ...best.columns, gross: wage } };
}

class UnreadableCell extends Error {}

const TOTAL_ROW = 'toplam satırı';

function refuse(what: string, cell: Cell): never {
  throw new UnreadableCell(`${what} okunamadı (“${cellText(cell)}”)`);
}

function moneyOf(cell: Cell, what: string): number | null {
  const { value, error } = readNumber(cell);
  if (!value) return error ? refuse(what, cell) : null;
  return wageMinor.safeParse(Number(toMinor(value))).data ?? refuse(what, cell);
}

function countOf(cell: Cell, what: string, least: number, most: number): number | null {
  const { value, error } = readNumber(cell);
  if (!value && !error) return null;
  return value?.isInteger() && value.gte(least) && value.lte(most) ? value.toNumber() : refuse(what, cell);
}

const NO = ['yok', 'hayir', 'h', '-', '0'];
const YES = ['evet', 'e', '1'];
const folded = (cell: Cell) => normalizeForSearch(cellText(cell));
const saysNo = (cell: Cell) => NO.includes(folded(cell)) || readNumber(cell).value?.isZero() === true;

function treasuryOf(cell: Cell): TreasuryKind {
  const text = folded(cell);
  if (text.includes('imalat')) return 'imalat';
  if (saysNo(cell)) return 'yok';
  return !text || text.includes('genel') || YES.includes(text) ? 'genel' : refuse('Hazine indirimi', cell);
}

function sgdpOf(cell: Cell): boolean {
  const text = folded(cell);
  // Some lists give the premium itself: only who draws a pension has one.
  if ([...YES, 'x', 'var', 'true'].includes(text) || readNumber(cell).value?.gt(0)) return true;
  return !text || text === 'false' || saysNo(cell) ? false : refuse('SGDP', cell);
}

/** "2" and "2. derece" */
function disabilityOf(cell: Cell): number {
  const [, degree = cell] = /^([1-3])\.? ?derece$/.exec(folded(cell)) ?? [];
  return saysNo(cell) ? 0 : (countOf(degree, 'engellilik derecesi', 0, 3) ?? 0);
}

const nameOf = (cell: (field: Field) => Cell): string =>
  normalizeText(cell('name')) ||
  [cell('firstName'), cell('surname')].map(normalizeText).filter(Boolean).join(' ');

function staffRowOf(row: Row, cell: (field: Field) => Cell, extras: readonly number[]): StaffRow {
  const name = nameOf(cell).slice(0, 200);
  if (isTotalRow(row, name)) throw new UnreadableCell(TOTAL_ROW);
  const grossMinor = moneyOf(cell('gross'), 'brüt ücret');
  if (!grossMinor) throw new UnreadableCell('brüt ücret yazılı değil');
  const paidOnTop = extras.flatMap((column) => moneyOf(row[column] ?? null, 'ek ödeme') ?? []);
  return {
    name,
    grossMinor,
    extraPaymentsMinor: paidOnTop.length ? Number(sumMinor(paidOnTop)) : null,
    carriedExtrasMinor: moneyOf(cell('carried'), 'devreden ek ödeme'),
    cumulativeBaseMinor: moneyOf(cell('cumulative'), 'kümülatif matrah'),
    days: countOf(cell('days'), 'prim günü', 1, 31),
    treasuryDiscount: treasuryOf(cell('treasury')),
    disabilityDegree: disabilityOf(cell('disability')),
    sgdp: sgdpOf(cell('sgdp')),
    applyMinimumWageExemption: true,
  };
}

/** A total that doesn't say so plainly: it names nobody, or "3 kişi", and its wage is the sum of the others. */
const addsUp = ({ name, grossMinor }: StaffRow, above: readonly StaffRow[]): boolean =>
  (!name || /^\d/.test(name) || folded(name).replaceAll(' ', '').includes('toplam')) &&
  above.length > 0 &&
  above.every((row) => row.name) &&
  sumMinor(above.map((row) => row.grossMinor ?? 0)) === BigInt(grossMinor ?? 0);

/** None when no sheet has a column of gross wages. */
export function readStaffList(
  sheets: readonly SheetData[],
): { rows: StaffRow[]; skippedRows: number; warnings: string[] } | null {
  const layout = bestSheetLayout(sheets, layoutOf);
  const sheet = layout && sheets[layout.sheetIndex];
  if (!layout || !sheet) return null;
  const rows: StaffRow[] = [];
  const warnings: string[] = [];
  const grosses = new Map<number, number>();
  for (const [index, row] of sheet.rows.entries()) {
    if (index <= layout.headerRow || isEmptyRow(row)) continue;
    const cell = readerOf(row, layout.columns);
    try {
      const read = staffRowOf(row, cell, layout.extras);
      if (addsUp(read, rows)) throw new UnreadableCell(TOTAL_ROW);
      grosses.set(index, read.grossMinor ?? 0);
      rows.push(read);
    } catch (error) {
      if (!(error instanceof UnreadableCell)) throw error;
      const name = nameOf(cell);
      warnings.push(`${index + 1}. satır${name && ` (${name})`} atlandı: ${error.message}.`);
    }
  }
  const skippedRows = warnings.length;
  const { gross = -1 } = layout.columns;
  // Rows that couldn't be read are missing from the sum, and are named already.
  if (warnings.every((text) => text.includes(TOTAL_ROW)))
    warnings.push(
      ...totalDoubts(sheet.rows, layout.headerRow, [{ label: 'brüt', column: gross, amounts: grosses }]),
    );
  const used = [...Object.values(layout.columns), ...layout.extras];
  const unused = (sheet.rows[layout.headerRow] ?? [])
    .map(cellText)
    .filter((header, column) => header && !used.includes(column));
  const unread = unreadSheetsWarning(sheets, layout.sheetIndex, 'personel', (others) => {
    const other = layoutOf(others);
    return other !== null && hasAmounts(others, other.headerRow, other.columns.gross);
  });
  if (unread) warnings.unshift(unread);
  if (unused.length) warnings.push(`Şu sütunlar okunmadı: ${unused.join(', ')}.`);
  return { rows, skippedRows, warnings };
}
