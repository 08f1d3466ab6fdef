import { normalSideOf } from '../../../analiz/tablolar/chart/normal-side.ts';
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { sumBalances } from '../../../analiz/tablolar/lines/sums.ts';
import { type Decimal, moneyEquals, ZERO } from '../../../money/decimal.ts';
import { amountIn } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, normalizeHeader, type Row } from '../../../sheets/sheet.ts';
import { formatTRY } from '../../../text/display.ts';
import { columnLines, type StatementRow } from '../kalemler/column-lines.ts';
import { docTypesOf, type StatementDocType } from '../kalemler/doc-types.ts';
import { codeInPart, groupOfCode, partOfCode, type StatementPart } from '../kalemler/groups.ts';
import { foldLabel } from '../kalemler/item-label.ts';
import { type PlacedLabel, placeLabel, type StatementPlace } from '../kalemler/place-label.ts';
import { SUBTOTAL_TOLERANCE } from '../mizan/leaf-selection.ts';
import { totalsOf } from '../mizan/totals.ts';
import { ITEMS } from './direct-items.ts';

/** A balance sheet or income statement written as rows of label and amount. */
export interface DirectTable {
  lines: ParsedMizanLine[];
  docTypes: StatementDocType[];
  matched: number;
  unmatchedLabels: string[];
  /** Sentences about printed results that the lines don't give. */
  doubts: string[];
  totalDebitBalance: Decimal;
  totalCreditBalance: Decimal;
}

export const FEWEST_LINES = 4;
const MOST_UNMATCHED = 25;
const HEADING_ROWS = 15;

/** Headings and results, of which other lines say the same. */
const SECTION_HEADER = [
  /^([ivx]+|[a-fh-z]) ?[-–.·]/,
  /(donen|duran) ?varliklar$|oz ?kaynaklar$|(toplami?|tablosu)$/,
  /(kisa|uzun) ?vadeli ?yabanci|aktif|pasif|varliklar ?toplam|kari? veya zarar|zarari? veya kar/,
  /^\d{6}/,
];

const isSectionHeader = (label: string) =>
  SECTION_HEADER.some((pattern) => pattern.test(normalizeHeader(label)));

export interface LabelledRow {
  rowNo: number;
  label: string;
  /** One for each period; empty for a heading. */
  amounts: readonly Decimal[];
}

/** Audited statements number their notes in a column of its own. */
const isNoteHeading = (cell: Cell) => /^(dipnot|not(lar)?$)/.test(normalizeHeader(cell));

export const isLabel = (cell: Cell) => /\p{L}/u.test(cellText(cell)) && !amountIn(cell);

export function withoutNotes(rows: readonly Row[]): Row[] {
  const noteColumns = new Set(
    rows
      .slice(0, HEADING_ROWS)
      .flatMap((row) => [...row.keys()].filter((index) => isNoteHeading(row[index]))),
  );
  return rows.map((row) => row.map((cell, column) => (noteColumns.has(column) ? null : cell)));
}

/** The side of the balance sheet that a heading opens: by its name or by that of its first section. */
function sideOfHeading(cell: Cell): 'aktif' | 'pasif' | null {
  const text = normalizeHeader(cell);
  if (/^(aktif|varliklar)/.test(text)) return 'aktif';
  if (/^(pasif|kaynaklar)/.test(text)) return 'pasif';
  const placed = placeLabel(cellText(cell), { part: null, group: null });
  if (placed?.kind !== 'bolum' || placed.part === 'GELIR') return null;
  return placed.part === 'DONEN' || placed.part === 'DURAN' ? 'aktif' : 'pasif';
}

/** Where the liabilities begin when they stand beside the assets, as the official form prints them. */
function rightSide(rows: readonly Row[]): number | undefined {
  for (const row of rows.slice(0, HEADING_ROWS)) {
    const sides = row.map(sideOfHeading);
    const liabilities = sides.indexOf('pasif');
    if (sides.slice(0, Math.max(0, liabilities)).includes('aktif')) return liabilities;
  }
  return undefined;
}

interface NumberedRow {
  rowNo: number;
  row: Row;
}

/** One side of the balance sheet after the other; what stands below both, an income statement, comes last. */
function oneSided(rows: readonly Row[]): NumberedRow[] {
  const numbered = rows.map((row, index) => ({ rowNo: index + 1, row }));
  const right = rightSide(rows);
  if (right === undefined) return numbered;
  const liabilities = numbered
    .map(({ rowNo, row }) => ({ rowNo, row: row.slice(right) }))
    .filter(({ row }) => row.some(isLabel));
  const split = new Set(liabilities.map(({ rowNo }) => rowNo));
  const others = numbered.map(({ rowNo, row }) => ({
    rowNo,
    row: split.has(rowNo) ? row.slice(0, right) : row,
  }));
  return [...liabilities, ...others];
}

function labelledRows(rows: readonly Row[]): LabelledRow[] {
  return oneSided(withoutNotes(rows)).flatMap(({ rowNo, row }) => {
    const labelColumn = row.findIndex(isLabel);
    if (labelColumn < 0) return [];
    const amount = row
      .slice(labelColumn + 1)
      .map(amountIn)
      .find((value) => value !== null);
    return [{ rowNo, label: cellText(row[labelColumn]), amounts: amount ? [amount] : [] }];
  });
}

const RESULT_IN_EQUITY = /^(?:net|(?:net )?donem(?: net)?) (kari?|zarari?)( |$)/;

const SIDES: Partial<Record<StatementPart, 'aktif' | 'pasif'>> = {
  DONEN: 'aktif',
  DURAN: 'aktif',
  KVYK: 'pasif',
  UVYK: 'pasif',
  OZKAYNAK: 'pasif',
};

/** What companies call the items in their own tables. */
function itemOfTable(label: string, place: Place): PlacedLabel | null {
  const text = foldLabel(label);
  // What a vehicle or a building costs is neither.
  const isCost = place.part === 'GELIR' && /\b(gider|masraf)\w*$/.test(text);
  const codes = ITEMS.find(([pattern, own]) => pattern.test(text) && (own.startsWith('6') || !isCost))?.[1];
  const choices = codes?.split(' ') ?? [];
  const code = choices.find((own) => partOfCode(own) === place.part) ?? choices[0];
  if (!code) return null;
  // Among the debts stands what is owed of it.
  if (code === '691' && place.part === 'KVYK') return { kind: 'kalem', code: '370' };
  const kind = code.length === 2 ? 'grup' : 'kalem';
  const saysItsTerm = text.includes('vadeli');
  return { kind, code: (!saysItsTerm && place.part && codeInPart(code, place.part)) || code };
}

const codeOf = (placed: PlacedLabel | null): string | null =>
  placed && 'code' in placed ? placed.code : null;

/** In the words of the chart of accounts where the reading stands, then in other words, then anywhere. */
function placeItem(label: string, place: Place): PlacedLabel | null {
  // Among the sales they are some of them.
  if (place.part === 'GELIR' && place.group !== '60' && foldLabel(label) === 'diger gelirler')
    return { kind: 'kalem', code: '649' };
  const here = placeLabel(label, place);
  const anywhere = here ?? (place.part && placeLabel(label, { ...place, part: null }));
  const other = itemOfTable(label, place);
  const otherCode = codeOf(other);
  const isHere = otherCode !== null && partOfCode(otherCode) === place.part;
  const placed = !here && place.isNamed && isHere ? other : anywhere;
  if (placed && placed.kind !== 'toplam') return placed;
  // In the income statement it follows from the other lines.
  const [, result] = (place.part === 'OZKAYNAK' && RESULT_IN_EQUITY.exec(foldLabel(label))) || [];
  if (result) return { kind: 'grup', code: result.startsWith('z') ? '591' : '59' };
  return placed ?? other;
}

interface Place extends StatementPlace {
  /** A heading named the section; without one it is that of the last item. */
  isNamed: boolean;
}

const ALL_ASSETS = /^toplam (aktif|varlik)|^(aktif|varliklar) toplam/;

function nextPlace(place: Place, placed: PlacedLabel | null, label: string): Place {
  // Debts may follow without a heading.
  if (ALL_ASSETS.test(foldLabel(label))) return { part: 'KVYK', group: null, isNamed: false };
  if (!placed || placed.kind === 'toplam') return place;
  if (placed.kind === 'bolum') return { part: placed.part, group: null, isNamed: true };
  const own = partOfCode(placed.code);
  // Equity may follow the liabilities without a heading; its result must not be taken for that of the income statement.
  const isOwn = own === 'GELIR' || own === 'OZKAYNAK';
  const hasLeft = place.part !== null && own !== null && SIDES[own] !== SIDES[place.part];
  const isNamed = place.isNamed && !isOwn && !hasLeft && place.part !== 'GELIR';
  return { part: isNamed ? place.part : own, group: groupOfCode(placed.code), isNamed };
}

/** Net sales follow from gross sales; they stand for them in a table that prints no others, as their total does. */
const isNetSales = (label: string) => /^(net|toplam) (satis|hasilat)/.test(foldLabel(label));

/** The year's result as the income statement prints it. */
interface PrintedResult {
  label: string;
  /** The accounts that lead to it. */
  accounts: readonly RegExp[];
  amounts: readonly Decimal[];
}

const BEFORE_TAX = /^6(?!91)/;
const AFTER_TAX = /^6/;
/** Audited statements mean by "Dönem kârı" what remains after tax, others what there was before. */
const RESULTS: readonly (readonly [label: RegExp, accounts: readonly RegExp[]])[] = [
  [/^(donem net|net donem|net) (kari?|zarari?)/, [AFTER_TAX]],
  [/^(vergi oncesi|vergiden onceki) (kari?|zarari?)/, [BEFORE_TAX]],
  [/^donem (kari?|zarari?)\b(?! vergi)/, [BEFORE_TAX, AFTER_TAX]],
];

function printedResult({ label, amounts }: LabelledRow): PrintedResult[] {
  const text = foldLabel(label);
  const [, accounts] = RESULTS.find(([words]) => words.test(text)) ?? [];
  return accounts ? [{ label, accounts, amounts }] : [];
}

/** Whether the lines give the result that the statement prints: an item may be lost, or stand on the wrong side. */
export function resultDoubts(
  lines: readonly ParsedMizanLine[],
  results: readonly PrintedResult[],
  column = 0,
): string[] {
  for (const { label, accounts, amounts } of results) {
    const printed = amounts[column] ?? ZERO;
    const [read = ZERO, ...others] = accounts.map((codes) => netOf(lines, codes));
    const isRead = (result: Decimal) => moneyEquals(result.abs(), printed.abs(), SUBTOTAL_TOLERANCE.value);
    if (printed.isZero() || [read, ...others].some(isRead)) continue;
    return [
      `Tabloda “${label}” ${formatTRY(printed)} yazıyor, okunan kalemlerden ${formatTRY(read)} çıkıyor; tanınmayan ya da yeri karışan bir kalem olabilir.`,
    ];
  }
  return [];
}

/** Own tables list costs by their kind, and what a business earns beside its sales: they count where the result proves it. */
function codeOfKind(label: string): string | null {
  const text = foldLabel(label);
  return /\b(gider|masraf)\w*$/.test(text) ? '632' : /\bgelir\w*$/.test(text) ? '649' : null;
}

const sumsUp = (parts: readonly LabelledRow[], { amounts }: LabelledRow): boolean =>
  amounts.every((whole, column) =>
    moneyEquals(
      parts.reduce((sum, part) => sum.plus(part.amounts[column] ?? ZERO), ZERO),
      whole,
      SUBTOTAL_TOLERANCE.value,
    ),
  );

const MOST_PARTS = 12;

/** "Ticari alacaklar" and, below it, "İlişkili taraflardan ticari alacaklar" and the rest of them. */
function partsOf(rows: readonly LabelledRow[], at: number): readonly LabelledRow[] {
  const whole = rows[at];
  const name = whole && foldLabel(whole.label);
  if (!name || !whole.amounts.length || whole.amounts.every((amount) => amount.isZero())) return [];
  const isPart = ({ label, amounts }: LabelledRow) => {
    const text = foldLabel(label);
    return amounts.length > 0 && (/^\s*[-–•]\s/.test(label) || (text !== name && text.endsWith(name)));
  };
  const following = rows.slice(at + 1, at + 1 + MOST_PARTS);
  const end = following.findIndex((row) => !isPart(row));
  const parts = end < 0 ? following : following.slice(0, end);
  return parts.length && sumsUp(parts, whole) ? parts : [];
}

/** Audited statements print the tax of the period above its parts, or alone. */
const TAX_TOTAL = /^surdurulen faaliyet\w* vergi gider/;

interface PlacedRows {
  found: StatementRow[];
  unmatched: Set<string>;
  results: PrintedResult[];
}

/** Finds the items of a balance sheet and an income statement by their labels. */
export function placeRows(rows: readonly LabelledRow[]): PlacedRows {
  const found: StatementRow[] = [];
  const netSales: StatementRow[] = [];
  const taxes: StatementRow[] = [];
  const unmatched = new Set<string>();
  const incomeItems = new Set<string>();
  const results: PrintedResult[] = [];
  const ofKinds: StatementRow[] = [];
  const parts = new Set<LabelledRow>();
  let place: Place = { part: null, group: null, isNamed: false };
  for (const [at, row] of rows.entries()) {
    if (parts.has(row)) continue;
    const { rowNo, label, amounts } = row;
    const placed = placeItem(label, place);
    place = nextPlace(place, placed, label);
    if (!amounts.length) continue;
    if (placed && placed.kind !== 'bolum') for (const part of partsOf(rows, at)) parts.add(part);
    if (TAX_TOTAL.test(foldLabel(label))) {
      taxes.push({ rowNo, code: '691', label, kind: 'KALEM', amounts });
      continue;
    }
    if (place.part === 'GELIR') results.push(...printedResult(row));
    const general = !placed && place.part === 'GELIR' ? codeOfKind(label) : null;
    if (general) ofKinds.push({ rowNo, code: general, label, kind: 'KALEM', amounts });
    if (isNetSales(label)) netSales.push({ rowNo, code: '600', label, kind: 'GRUP', amounts });
    else if (!placed && !isSectionHeader(label)) unmatched.add(label);
    if (placed?.kind !== 'grup' && placed?.kind !== 'kalem') continue;
    const { kind, code } = placed;
    const incomeItem = `${code} ${label}`;
    if (partOfCode(code) === 'GELIR' && incomeItems.has(incomeItem)) continue;
    incomeItems.add(incomeItem);
    found.push({ rowNo, code, label, kind: kind === 'grup' ? 'GRUP' : 'KALEM', amounts });
  }
  if (!found.some(({ code }) => code.startsWith('60'))) found.push(...netSales.slice(0, 1));
  if (!found.some(({ code }) => code === '691')) found.push(...taxes.slice(0, 1));
  const whole = [...found, ...ofKinds].sort((one, other) => one.rowNo - other.rowNo);
  const isWhole = (own: StatementRow[]) => !resultDoubts(linesOf({ found: own, results }), results).length;
  if (!ofKinds.length || !results.length || isWhole(found) || !isWhole(whole))
    return { found, unmatched, results };
  for (const { label } of ofKinds) unmatched.delete(label);
  return { found: whole, unmatched, results };
}

const netOf = (lines: readonly ParsedMizanLine[], codes: RegExp): Decimal => {
  const { debit, credit } = sumBalances(lines.filter(({ accountCode }) => codes.test(accountCode)));
  return credit.minus(debit);
};

/** Whether the sides of the balance sheet agree, and the income statement gives its own result. */
function isProven(lines: readonly ParsedMizanLine[], results: readonly PrintedResult[], column: number) {
  const holdsResult = lines.some(({ accountCode }) => accountCode.startsWith('59'));
  const open = netOf(lines, holdsResult ? /^[1-5]/ : /./);
  const hasBalance = lines.some(({ accountCode }) => /^[1-5]/.test(accountCode));
  const balances = !hasBalance || moneyEquals(open, ZERO, SUBTOTAL_TOLERANCE.value);
  return balances && !resultDoubts(lines, results, column).length;
}

/** "Vergi gideri/geliri" and net items may stand on the other side: they bear another sign than most of their kind. */
function withOddSigns(
  lines: readonly ParsedMizanLine[],
  found: readonly StatementRow[],
  column: number,
): ParsedMizanLine[] {
  const items = found.filter(({ code, amounts }) => code.startsWith('6') && !amounts[column]?.isZero());
  const isNegative = ({ amounts }: StatementRow) => amounts[column]?.isNegative() ?? false;
  const odd = new Set(
    [...Map.groupBy(items, ({ code }) => normalSideOf(code, '')).values()].flatMap((alike) => {
      const negative = alike.filter(isNegative);
      const mostAreNegative = negative.length * 2 > alike.length;
      return alike.filter((row) => isNegative(row) !== mostAreNegative).map(({ rowNo }) => rowNo);
    }),
  );
  return lines.map((line) => {
    if (!line.accountCode.startsWith('6') || !odd.has(line.rowNo)) return line;
    const { debitTotal, creditTotal, debitBalance, creditBalance } = line;
    return {
      ...line,
      debitTotal: creditTotal,
      creditTotal: debitTotal,
      debitBalance: creditBalance,
      creditBalance: debitBalance,
    };
  });
}

/** Each takes twice as long. */
const MOST_OPEN_GROUPS = 8;

/**
 * The total of a group whose items don't add up to it stands for all of them: some were not recognised. But short tables
 * list "Maddi duran varlıklar" beside "Birikmiş amortismanlar": then the statement is right with both.
 */
export function linesOf({ found, results }: Omit<PlacedRows, 'unmatched'>, column = 0): ParsedMizanLine[] {
  const open = [...columnLines(found, column).mismatches.keys()];
  const readWith = (besideItems: readonly string[]) => {
    const rows = found.flatMap((row): StatementRow[] => {
      const group = groupOfCode(row.code);
      if (besideItems.includes(group)) return [{ ...row, kind: 'KALEM' }];
      return row.kind === 'GRUP' || !open.includes(group) ? [row] : [];
    });
    const lines = columnLines(rows, column).lines;
    if (!results.length || !resultDoubts(lines, results, column).length) return lines;
    const signed = withOddSigns(lines, found, column);
    return resultDoubts(signed, results, column).length ? lines : signed;
  };
  const usual = readWith([]);
  if (isProven(usual, results, column)) return usual;
  const tried = open.slice(0, MOST_OPEN_GROUPS);
  for (let choice = 1; choice < 2 ** tried.length; choice++) {
    const lines = readWith(tried.filter((_, index) => choice & (1 << index)));
    if (isProven(lines, results, column)) return lines;
  }
  return usual;
}

/** What a table holds of the statements, however little. */
export const statementLinesOf = (rows: readonly Row[]): ParsedMizanLine[] =>
  linesOf(placeRows(labelledRows(rows)));

export function tryParseStatementMatrix(rows: readonly Row[]): DirectTable | null {
  const placed = placeRows(labelledRows(rows));
  const lines = linesOf(placed);
  if (lines.length < FEWEST_LINES) return null;
  const { totalDebitBalance, totalCreditBalance } = totalsOf(lines);
  return {
    lines,
    docTypes: docTypesOf(lines.map(({ accountCode }) => accountCode)),
    matched: lines.length,
    unmatchedLabels: [...placed.unmatched].slice(0, MOST_UNMATCHED),
    doubts: resultDoubts(lines, placed.results),
    totalDebitBalance,
    totalCreditBalance,
  };
}
