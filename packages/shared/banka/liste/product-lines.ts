// What the DBS and letter-of-credit lists share: each line becomes a product, and only once.
import { normalizeImportText as foldHeading } from '../../sheets/list-cells.ts';
import { mayNameTotal } from '../../sheets/list-total.ts';
import { RETURN_TYPE } from '../../sheets/paper-names.ts';
import { answerIn, asksForEnd, hasFailed, rowState, STATE_HEADING } from '../../sheets/row-state.ts';
import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import { VOID } from '../../sheets/void-rows.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { identityKey, valueKey } from '../../text/folding.ts';
import { isPastDue } from '../kredi/product.ts';
import { importTotalsByCurrency, parseImportDate, parseImportMoney } from './cells.ts';
import { isOpenAmount } from './mapping.ts';
import { type OpenItem, OpenItems } from './open-items.ts';
import type { ImportKind, ImportLineStatus } from './vocabulary.ts';

export const LONGEST_TEXT = 180;

export interface ProductLine {
  key: string;
  sheet: string;
  sourceRow: number;
  bank: string;
  bankId: string | null;
  /** The day, else what its cell holds. */
  due: string;
  amountMinor: number | null;
  /** What the amount's cell holds. */
  amount: string;
  /** What the list says to have been paid of the whole debt. */
  paidMinor: number;
  /** The list doesn't say whether something was paid of it already. */
  isWhole: boolean;
  currency: string;
  vendor: string;
  reference: string;
  problems: string[];
}

const PAID_HEADING =
  /^(odenen|tahsil edilen|kapanan|kapatilan|mahsup( edilen)?)( (tutari?|miktari?|kisim))?$/;
/** With an invoice goods may have gone back. */
const isReturned = (name: string): boolean => RETURN_TYPE.test(name) || name === 'alacak dekontu';
/** What was set off against other invoices. */
const SET_OFF = /^mahsup(lasma|lasti|lasmis)?( (edildi|edilmis|edilen|islemi|fisi|kaydi|faturasi))?$/;
const PAYMENT_DAY =
  /^(odendigi|odenme|tahsil|tahsilat|tahsil edildigi|kapanis|kapanma|kapandigi|iptal) (tarihi?|gunu?)$/;

/** What a row says to be paid of its amount, where that isn't what is open. */
export function paidPart(headings: Row = [], amount = -1): (row: Row) => number {
  const column = isOpenAmount(headings[amount])
    ? -1
    : Array.from(headings, foldHeading).findIndex((heading) => PAID_HEADING.test(heading));
  return (row) => parseImportMoney(row[column]) ?? 0;
}

const WHOLE_HEADING = /^((fatura|akreditif|belge|dbs) )?(tutari?|bedeli)$/;

/** What a row says to have been paid already of its debt, whether or not its amount holds that. */
export function alreadyPaid(headings: Row = [], amount = -1): (row: Row) => number {
  const names = Array.from(headings, foldHeading);
  const paid = names.findIndex((heading) => PAID_HEADING.test(heading));
  const whole = names.findIndex((heading) => WHOLE_HEADING.test(heading));
  return (row) => {
    if (paid >= 0) return parseImportMoney(row[paid]) ?? 0;
    if (whole < 0 || !isOpenAmount(headings[amount])) return 0;
    return Math.max((parseImportMoney(row[whole]) ?? 0) - (parseImportMoney(row[amount]) ?? 0), 0);
  };
}

/** Whether the amounts may be those of the whole debts, with what was paid of them. */
export const statesWhole = (headings: Row = [], amount = -1): boolean =>
  !isOpenAmount(headings[amount]) &&
  !/^odenecek/.test(foldHeading(headings[amount])) &&
  !headings.some((heading) => PAID_HEADING.test(foldHeading(heading)));

/** "Toplam" may stand where the others have their number. */
export const namesDocument = (reference: Cell): boolean =>
  cellText(reference) !== '' && !mayNameTotal(reference);

export const leftOf = (minor: number | null, paidMinor: number): number | null => minor && minor - paidMinor;

const SECTION = /\b(fatura|akreditif|islem|borc|kayit|odeme|liste)/;
const CLOSED_SECTION = /\b(oden(mis|en|mis olan)|kapa(li|nan|nmis|tilan)|iptal|gecmis)\b/;
const OPEN_SECTION = /\b(acik|bekleyen|odenmemis|odenecek|guncel|vadesi)\b/;

/** Below the headings: "Sayfa 2", or the sums of all columns without a word. */
const isNoLine = (cells: Row): boolean =>
  cells.length === 1 || (cells.length > 0 && cells.every((cell) => parseImportMoney(cell) !== null));

/** Lists part what is owed from what isn't any more by titles above each of them. */
function closedSections(rows: readonly Row[]) {
  const [closed, titles] = [new Set<Row>(), new Set<Row>()];
  let isClosed = false;
  for (const row of rows) {
    const filled = row.filter((cell) => cellText(cell));
    const [only, another] = filled;
    const title = only !== undefined && another === undefined ? foldHeading(only) : '';
    const [closes, opens] = [CLOSED_SECTION.test(title), OPEN_SECTION.test(title)];
    if (SECTION.test(title) && closes !== opens) {
      isClosed = closes;
      titles.add(row);
    } else if (isNoLine(filled)) titles.add(row);
    else if (isClosed) closed.add(row);
  }
  return { closed, titles };
}

/** What a list says of each row: paid, closed or cancelled, or with nothing left of it, it is no debt. */
export function settledRows(rows: readonly Row[], header = -1, amount = -1) {
  const headings = rows[header] ?? [];
  const columnsOf = (wanted: RegExp) =>
    Array.from(headings, foldHeading).flatMap((heading, column) => (wanted.test(heading) ? [column] : []));
  const columns = columnsOf(STATE_HEADING);
  const questions = headings.flatMap((heading, column) => (asksForEnd(heading) ? [column] : []));
  const unclear = new Set<string>();
  // A day that stands in every row is the one on which it is to be paid.
  const days = columnsOf(PAYMENT_DAY).filter((column) =>
    rows.slice(header + 1).some((row) => parseImportMoney(row[amount]) && !cellText(row[column])),
  );
  const isOpen = isOpenAmount(headings[amount]);
  const paid = paidPart(headings, amount);
  const { closed, titles } = closedSections(rows);
  const isFailed = (row: Row) => columns.some((column) => hasFailed(row[column]));
  /** What a row says beside its state and days. */
  const debtOf = (row: Row) =>
    row
      .map((cell, column) =>
        columns.includes(column) || (column !== amount && parseImportDate(cell)) ? '' : cellText(cell),
      )
      .join('|');
  const tries = rows.some(isFailed) ? Map.groupBy(rows, debtOf) : null;
  const isSettled = (row: Row): boolean => {
    // What was tried again is told by the other row.
    const [first, ...others] = (isFailed(row) && tries?.get(debtOf(row))) || [];
    const isStillOwed = first === row && others.every(isFailed);
    if (isStillOwed) for (const column of columns) unclear.add(cellText(row[column]));
    const minor = parseImportMoney(row[amount]);
    const states = columns.map((column) => rowState(row[column]));
    for (const [at, state] of states.entries())
      if (state === 'unknown' && row[columns[at] ?? -1] !== headings[columns[at] ?? -1])
        unclear.add(cellText(row[columns[at] ?? -1]));
    return (
      closed.has(row) ||
      (isOpen && minor === 0) ||
      row.some((cell) => VOID.test(foldHeading(cell))) ||
      row.some((cell) => isReturned(foldHeading(cell)) || SET_OFF.test(foldHeading(cell))) ||
      (minor !== null && minor > 0 && paid(row) >= minor) ||
      questions.some((column) => answerIn(row[column])) ||
      days.some((column) => parseImportDate(row[column])) ||
      states.some((state) => (state === 'void' && !isStillOwed) || state === 'done')
    );
  };
  return { isSettled, isSection: (row: Row) => titles.has(row), unclear };
}

/** What the list says of debts in words that nobody knows. */
export const unclearWarning = (states: ReadonlySet<string>): string[] =>
  states.size
    ? [
        `Durumu ${Array.from(states, (state) => `“${state}”`).join(', ')} olan satırlar açık borç sayıldı. Kapanmış olanları çıkarın.`,
      ]
    : [];

export const settledWarning = (left: readonly string[]): string[] =>
  left.length
    ? [
        `${left.length} satır yüklenmedi, çünkü dosyada ödenmiş, kapanmış, mahsup, iade, ret veya iptal edilmiş görünüyor: ${left.join(', ')}.`,
      ]
    : [];

export const problemsOf = (...checks: (readonly [failed: boolean, problem: string])[]): string[] =>
  checks.filter(([failed]) => failed).map(([, problem]) => problem);

/** A line's key tells its content and which occurrence of it the line is, never where it stands. */
function withImportKeys(kind: string, lines: readonly ProductLine[]) {
  const occurrences = new Map<string, number>();
  return lines.flatMap(({ bankId, amountMinor, ...line }) => {
    if (line.problems.length || !bankId || !amountMinor) return [];
    const identity = [
      kind,
      bankId,
      line.due,
      amountMinor,
      line.currency,
      valueKey(line.vendor || line.reference),
    ].join('|');
    const occurrence = (occurrences.get(identity) ?? 0) + 1;
    occurrences.set(identity, occurrence);
    return { ...line, bankId, amountMinor, importKey: `${identity}#${occurrence}`, repeated: occurrence > 1 };
  });
}

interface Recorded {
  /** The company's open products of the list's kind. */
  items: readonly OpenItem[];
  /** The keys under which some product was imported, whatever became of it. */
  storedAmong(importKeys: string[]): ReadonlySet<string>;
  /** The keys of those that were closed until the list's day. */
  closed: ReadonlySet<string>;
  /** The list's day. */
  asOf: string;
}

type Candidate = ReturnType<typeof withImportKeys>[number];

/** A line that corrects an item that is recorded already. */
export interface Correction extends Candidate {
  item: OpenItem;
  /** With what was paid of it. */
  wholeMinor: number;
}

/** Sorts the lines: what is recorded stays, what has changed corrects its item, and only the rest is new. */
function compareWithRecorded(
  candidates: readonly Candidate[],
  others: readonly ProductLine[],
  recorded: Recorded,
) {
  const { asOf } = recorded;
  const items = new OpenItems(recorded.items);
  const all = [...candidates, ...others];
  const known = new Set(all.filter((line) => items.unchanged(line)).map(({ key }) => key));
  const paid = new Map<string, number>();
  for (const line of all.filter(({ key, isWhole }) => isWhole && !known.has(key))) {
    const paidMinor = items.paidOf(line);
    if (!paidMinor) continue;
    paid.set(line.key, paidMinor);
    if (items.unchanged({ ...line, amountMinor: leftOf(line.amountMinor, paidMinor) })) known.add(line.key);
  }
  // What the user leaves out, or what can't be read, is in the list nevertheless.
  for (const line of others) if (!known.has(line.key)) items.ofReference(line);
  const corrections: Correction[] = [];
  let rest = candidates
    .filter(({ key }) => !known.has(key))
    .map((line) => ({
      ...line,
      wholeMinor: line.amountMinor,
      amountMinor: line.amountMinor - (paid.get(line.key) ?? 0),
    }));
  const correctWith = (find: (line: Candidate) => OpenItem | undefined) => {
    rest = rest.filter((line) => {
      const item = find(line);
      // The item's amount is of a later day than the list, or the line is the one from which it came.
      const isNewer =
        (item?.riskDate ?? '') > asOf ||
        (item?.importKey === line.importKey && (line.isWhole || item.paidOn === asOf));
      if (isNewer) known.add(line.key);
      else if (item) corrections.push({ ...line, item });
      return !item;
    });
  };
  correctWith((line) => items.ofReference(line));
  const stored = recorded.storedAmong(candidates.map(({ importKey }) => importKey));
  const closed = rest.filter(({ importKey, due }) => recorded.closed.has(importKey) && due >= asOf);
  rest = rest.filter(({ importKey }) => !stored.has(importKey));
  correctWith((line) => items.partlyPaid(line));
  correctWith((line) => items.putOff(line, asOf));
  const banks = new Set(all.map(({ bankId }) => bankId));
  return {
    fresh: rest,
    corrections,
    stored,
    closed,
    paid,
    lacking: Map.groupBy(items.lacking(), ({ bankId }) => banks.has(bankId)),
  };
}

const itemName = ({
  reference,
  vendor,
  due,
  amountMinor,
  currency,
}: Pick<OpenItem, 'reference' | 'vendor' | 'due' | 'amountMinor' | 'currency'>): string =>
  reference && !vendor
    ? reference
    : [vendor, reference, due && formatDateTR(due), formatMoneyMinor(amountMinor ?? 0, currency)]
        .filter(Boolean)
        .join(' ');

/** An invoice that was due before is paid, mostly: no list shows it any more, but it counts until somebody says so. */
function lackingWarning(kind: ImportKind, lacking: readonly OpenItem[], asOf: string): string[] {
  const open = lacking.filter(({ amountMinor }) => amountMinor !== 0);
  const isPaid = ({ due }: OpenItem) => kind === 'dbs' && due !== null && due < asOf;
  const [paid, left] = [open.filter(isPaid), open.filter((item) => !isPaid(item))];
  return [
    ...(left.length
      ? [
          `Listede açık görünmeyen ${left.length} kayıt burada açık kalacak: ${left.map(itemName).join(', ')}. Kapandıysa Ürün Bazlı Riskler ekranında kapatın.`,
        ]
      : []),
    ...(paid.length
      ? [
          `Vadesi geçen ${paid.length} fatura listede yok, ödenmiş görünüyor: ${paid.map(itemName).join(', ')}. Ödendiyse ödemesini kaydedin; kaydedilene kadar nakit tahminlerinde ödenecek sayılır. Banka reddettiyse satıcıya borcunuz sürer.`,
        ]
      : []),
  ];
}

/** The list may be one bank's own, or the last of the other's debts is gone. */
function otherBanksWarning(items: readonly OpenItem[]): string[] {
  const open = items.filter(({ amountMinor }) => amountMinor !== 0);
  return open.length
    ? [
        `Listede hiç geçmeyen bankaların ${open.length} açık kaydı olduğu gibi kalacak: ${open.map(itemName).join(', ')}. Liste bu bankaları da kapsıyorsa, kapananları Ürün Bazlı Riskler ekranında kapatın.`,
      ]
    : [];
}

/** Documents of one letter are debts of their own, the letter as it was before an amendment is none. */
function sameLetterWarning(
  fresh: readonly Candidate[],
  read: readonly ProductLine[],
  excluded: ReadonlySet<string>,
): string[] {
  const letterOf = ({ bankId, currency, reference }: ProductLine) =>
    identityKey(bankId ?? '', currency, reference);
  const letters = Map.groupBy(
    read.filter(({ key, reference }) => reference && !excluded.has(key)),
    letterOf,
  );
  const beside = fresh.filter((line) => (letters.get(letterOf(line))?.length ?? 0) > 1);
  return beside.length
    ? [
        `Listede aynı akreditifin başka satırı da olan ${beside.length} yeni satır ayrı borç sayılacak: ${beside.map(({ reference, due, amountMinor, currency }) => `${reference} ${formatDateTR(due)} ${formatMoneyMinor(amountMinor, currency)}`).join(', ')}. Akreditif değiştiyse eski satırını çıkarın; kayıtlıysa Ürün Bazlı Riskler ekranında kapatın.`,
      ]
    : [];
}

/** The list may state whole amounts, or the payment hasn't arrived. */
function paidWarning(lines: readonly ProductLine[], paid: ReadonlyMap<string, number>): string[] {
  const named = lines.flatMap(({ key, vendor, reference, due, currency }) => {
    const paidMinor = paid.get(key);
    const name = [vendor, reference].filter(Boolean).join(' ') || formatDateTR(due);
    return paidMinor ? `${name} (${formatMoneyMinor(paidMinor, currency)})` : [];
  });
  return named.length
    ? [
        `Listede bütün tutarıyla duran ${named.length} kaydın programdaki ödemeleri düşüldü: ${named.join(', ')}. Bankaya ulaşmayan ödemeyi geri alın.`,
      ]
    : [];
}

const closedWarning = (closed: readonly Candidate[]): string[] =>
  closed.length
    ? [
        `Listede açık görünen ${closed.length} kayıt programda kapalı: ${closed.map(itemName).join(', ')}. Borç sürüyorsa Ürün Bazlı Riskler ekranında yeniden açın.`,
      ]
    : [];

/** A list may go on naming what was paid long ago. */
function pastDueWarning(fresh: readonly Candidate[], asOf: string): string[] {
  const past = fresh.filter(({ due }) => isPastDue(due, asOf));
  return past.length
    ? [
        `${past.length} yeni satırın vadesi ${formatDateTR(asOf)} gününden önce: ${past.map(itemName).join(', ')}. Yüklenirse ödenmemiş borç sayılır; ödenmiş olanları çıkarın.`,
      ]
    : [];
}

export function planProductImport(
  kind: ImportKind,
  read: readonly ProductLine[],
  excludedKeys: readonly string[],
  recorded: Recorded,
) {
  const excluded = new Set(excludedKeys);
  const candidates = withImportKeys(
    kind,
    read.filter(({ key }) => !excluded.has(key)),
  );
  const byKey = new Map(candidates.map((candidate) => [candidate.key, candidate]));
  const { fresh, corrections, stored, closed, lacking, paid } = compareWithRecorded(
    candidates,
    read.filter(({ key }) => !byKey.has(key)),
    recorded,
  );
  // A bank that isn't recognised yet may be any.
  const namesItsBanks =
    candidates.length > 0 && read.every(({ key, bankId }) => bankId !== null || excluded.has(key));
  const isNew = new Set(fresh.map(({ key }) => key));
  const corrected = new Map(corrections.map(({ key, item }) => [key, item]));
  const statusOf = ({ key }: ProductLine): ImportLineStatus => {
    if (excluded.has(key)) return 'cikarildi';
    if (!byKey.has(key)) return 'hata';
    if (isNew.has(key)) return 'yeni';
    return corrected.has(key) ? 'duzeltilecek' : 'daha_once_yuklenmis';
  };
  const lines = read.map((line) => {
    const status = statusOf(line);
    const { due = null, amountMinor = null } = corrected.get(line.key) ?? {};
    return {
      ...line,
      amountMinor: leftOf(line.amountMinor, paid.get(line.key) ?? 0),
      problems: status === 'cikarildi' ? [] : line.problems,
      status,
      repeated: byKey.get(line.key)?.repeated ?? false,
      recorded: status === 'duzeltilecek' ? { due, amountMinor } : null,
    };
  });
  const count = (wanted: ImportLineStatus) => lines.filter(({ status }) => status === wanted).length;
  return {
    lines,
    fresh,
    // Two products can't bear one key.
    corrections: corrections.map(({ importKey, ...line }) => ({
      ...line,
      importKey: stored.has(importKey) ? line.item.importKey : importKey,
    })),
    planWarnings: [
      ...paidWarning(read, paid),
      ...(kind === 'akreditif' ? sameLetterWarning(fresh, read, excluded) : []),
      ...pastDueWarning(fresh, recorded.asOf),
      ...closedWarning(closed),
      ...lackingWarning(kind, lacking.get(true) ?? [], recorded.asOf),
      ...(namesItsBanks ? otherBanksWarning(lacking.get(false) ?? []) : []),
    ],
    totals: importTotalsByCurrency(fresh),
    summary: {
      newCount: fresh.length,
      updateCount: corrections.length,
      duplicateCount: count('daha_once_yuklenmis'),
      errorCount: count('hata'),
      excludedCount: count('cikarildi'),
      repeatedCount: fresh.filter(({ repeated }) => repeated).length,
    },
  };
}
