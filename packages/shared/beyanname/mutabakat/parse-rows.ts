/*
 * Turns the rows of an uploaded sheet below its headings into invoices, with the cancelled ones,
 * warnings and doubts beside them. The rows and the column mapping are first rewritten together,
 * then one loop sorts each row into counted, cancelled or left out. What a single row can't tell,
 * such as whether it is an item, a sum or a continuation, is settled after the loop by passes that
 * compare counted rows and move them in or out. These passes find an invoice's cells through
 * `rows[rowNo - 1]`, so row positions must not shift once the loop has started. Checks on amounts
 * and numbers come last, as they should see only what is still counted.
 */
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal, TOLERATED_MINOR, totalDoubts, totalWatcher } from '../../sheets/list-total.ts';
import { columnsBehind } from '../../sheets/paper-names.ts';
import { rowState } from '../../sheets/row-state.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../sheets/sheet.ts';
import { isVatOf, VAT_RATES } from '../../sheets/vat-rates.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { MUTABAKAT_SUTUN_ADLARI, type MutabakatEslemesi } from './columns.ts';
import type { FaturaSatiri } from './invoice-list.ts';
import { currencyOfAmounts, isVatRate, type MutabakatLayout } from './layout.ts';
import { withMarksInWords } from './letter-marks.ts';
import { isOvertaxed, listDoubts } from './list-doubts.ts';
import { dayOf, isLira, readInvoice, vatRateOf } from './read-invoice.ts';
import {
  continuedRows,
  endsWithSum,
  identityOf,
  itemsBelow,
  itemsOfSameDay,
  rowsOfWhole,
  sumsBetween,
  withOwnTotals,
} from './repeated-rows.ts';
import { CARRIED, type Section, sectionOf } from './sections.ts';
import { DISCOUNT, ROWS_AT_ONCE, withWholeAmounts } from './whole-amounts.ts';

/**
 * With 130 warnings, 100 are handed over and 30 are told only as `hiddenWarningCount`.
 */
const LISTED_WARNINGS = 100;

export interface ListWarning {
  /** 0 for what concerns the whole list. */
  rowNo: number;
  message: string;
}

export interface ParsedRows {
  satirlar: FaturaSatiri[];
  /** Without amounts: they count nowhere. */
  iptaller: FaturaSatiri[];
  /** What is missing from the totals stands before what is merely remarkable. */
  warnings: ListWarning[];
  /** Where the list's own figures contradict what was read: only the user can say which is right. */
  doubts: string[];
  /**
   * Rows that were left out, including the cancelled ones that also stand in `iptaller`. Empty
   * rows and those up to the headings aren't among them, and the limit on listed warnings doesn't
   * lower it.
   */
  skipped: number;
  hiddenWarningCount: number;
}

/**
 * Its arrays are shared by everyone who takes this constant, so adding to them in place would
 * change it for all.
 */
export const NOTHING_PARSED: ParsedRows = {
  satirlar: [],
  iptaller: [],
  warnings: [],
  doubts: [],
  skipped: 0,
  hiddenWarningCount: 0,
};

/** The rows below the headings as invoices. `pause` is awaited now and then, for others to have their turn. */
export async function parseMutabakatRows(
  list: readonly Row[],
  { headerRow, mapping: chosen }: Pick<MutabakatLayout, 'headerRow' | 'mapping'>,
  pause?: () => Promise<unknown>,
): Promise<ParsedRows> {
  // Each step returns rows with the mapping that belongs to them, so the two are passed on as a
  // pair. Only `areRates` looks at the list and mapping as they were handed in; everything further
  // down uses the rewritten ones.
  const marked = await withMarksInWords(list, headerRow, chosen, pause);
  const { rows, mapping, hasRates, notes } = await withWholeAmounts(
    marked.rows,
    headerRow,
    marked.mapping,
    areRates(list, headerRow, chosen),
    pause,
  );
  let satirlar: FaturaSatiri[] = [];
  const iptaller: FaturaSatiri[] = [];
  // Kept apart from `remarks` because a row can change sides later: one left out loses its
  // remarks, and one taken back in loses its entry here.
  let leftOut: ListWarning[] = [];
  let remarks: ListWarning[] = [];
  const firstRowOf = new Map<string, number>();
  // Is -1 without such a heading, and then the bases stay as they were read.
  const discount = (rows[headerRow] ?? []).findIndex((heading) =>
    DISCOUNT.test(normalizeImportText(heading)),
  );
  const returned = (rows[headerRow] ?? []).findIndex((heading) =>
    RETURNED.test(normalizeImportText(heading)),
  );
  const asides = columnsBehind(rows[headerRow] ?? [], mapping.tip);
  const unclear = new Set<string>();
  let [withoutVat, withStatus] = [0, 0];
  // Set by a repeated identity or a continued row. The passes for invoices that span several rows
  // depend on it.
  let isRepeated = false;
  const takenBack: string[] = [];
  const isTotal = totalWatcher();
  const undated = new Map<FaturaSatiri, FaturaSatiri[]>();
  const ofSameDay = new Map<FaturaSatiri, FaturaSatiri[]>();
  // The latest row with a day of its own and the invoice counted from it. `invoice` stays null if
  // that row was left out, and then the rows below borrow the day without being grouped under an
  // invoice.
  let dated: { day: Cell; invoice: FaturaSatiri | null } | null = null;
  let section: Section | null = null;
  const inLira = totalInLira(rows, headerRow, mapping);
  const currency = currencyOfAmounts(rows[headerRow] ?? [], mapping);
  for (const [index, printed] of rows.entries()) {
    const rowNo = index + 1;
    if (rowNo % ROWS_AT_ONCE === 0) await pause?.();
    // A section lasts until the next section heading. It is looked for before the rows up to the
    // headings are passed over, so one that stands above the headings counts too.
    section = sectionOf(printed, mapping.tarih) ?? section;
    // An empty row ends the reach of a day: what follows can't borrow it.
    if (isEmptyRow(printed)) dated = null;
    if (index <= headerRow || isEmptyRow(printed)) continue;
    const day = printed[mapping.tarih ?? -1];
    if (dayOf(day)) dated = { day, invoice: null };
    const isOfSameDay = dated !== null && !cellText(day) && isInvoiceOfItsOwn(printed, mapping);
    // `with` makes a copy, so the passes that read `rows` later still find this cell blank.
    const row = isOfSameDay ? printed.with(mapping.tarih ?? -1, dated?.day) : printed;
    const reading = readInvoice(row, mapping, hasRates, currency, inLira, asides);
    if ('skipped' in reading) {
      leftOut.push({ rowNo, message: `${reading.skipped}; listeye alınmadı.` });
      if (reading.cancelled) iptaller.push({ rowNo, ...reading.cancelled });
      // A row that can't stand alone may continue the last counted invoice. It is read again with
      // that invoice's details and only noted here; it remains left out unless `continuedRows`
      // picks it up after the loop.
      const above = satirlar.at(-1);
      const own = above && belowInvoice(row, rows[above.rowNo - 1] ?? [], mapping);
      const item = own && readInvoice(own, mapping, hasRates, currency, inLira, asides);
      if (above && item && 'invoice' in item)
        undated.set(above, [...(undated.get(above) ?? []), { rowNo, ...item.invoice }]);
      continue;
    }
    // Cancelled rows are kept without amounts: base and VAT become null and the total 0. Leaving
    // the loop here also keeps them out of the search for totals and repeated invoices.
    if (section === 'iptal') {
      leftOut.push({ rowNo, message: 'İptal edilen faturalar başlığının altında; listeye alınmadı.' });
      iptaller.push({ rowNo, ...reading.invoice, matrahMinor: null, kdvMinor: null, toplamMinor: 0 });
      continue;
    }
    if (section === 'diger') {
      leftOut.push({ rowNo, message: 'Fatura olmayan belgelerin başlığı altında; listeye alınmadı.' });
      continue;
    }
    // A number that itself names a total, as where the word stands in the number's column, doesn't
    // make the row an invoice; an `ettn` does.
    const { belgeNo, ettn, toplamMinor } = reading.invoice;
    const isNumbered = (belgeNo && !namesTotal(belgeNo)) || ettn;
    const isCarried = !isNumbered && row.some((cell) => CARRIED.test(normalizeImportText(cell)));
    // A numbered row is handed over as an empty one, so its wording can't make it a total, yet its
    // amount still reaches the watcher. Moving this call behind a further condition would keep
    // amounts from it.
    if (isCarried || isTotal(isNumbered ? [] : row, toplamMinor)) {
      leftOut.push({ rowNo, message: 'Toplam ya da devir satırı; listeye alınmadı.' });
      continue;
    }
    const invoice =
      discount < 0
        ? reading.invoice
        : withoutDiscount(reading.invoice, row[mapping.matrah ?? -1], row[discount]);
    // The cell is compared after the discount is taken off, so a returned amount is also
    // recognised by the corrected base.
    const isReturned = section === 'iade' || isReturn(invoice, row[returned]);
    const counted = { rowNo, ...(isReturned ? asReturn(invoice) : invoice) };
    satirlar.push(counted);
    // A row with its own day becomes the one that later rows without a day are grouped under.
    // `itemsOfSameDay` gets these groups after the loop and tells which of them are items rather
    // than invoices.
    if (!isOfSameDay && dated) dated.invoice = counted;
    else if (dated?.invoice) ofSameDay.set(dated.invoice, [...(ofSameDay.get(dated.invoice) ?? []), counted]);
    if (isOfSameDay) remarks.push({ rowNo, message: 'Tarihi boş; üstündeki tarihle sayıldı.' });
    remarks.push(...reading.remarks.map((message) => ({ rowNo, message })));
    if (reading.baseAsTotal) withoutVat++;
    if (reading.mayBeVoid && !isReturned) takenBack.push(reading.mayBeVoid);
    const status = mapping.durum === null ? null : rowState(row[mapping.durum]);
    // Unknown wordings are gathered once each and named in a single warning, which appears only if
    // some other row had a status that was understood.
    if (status === 'unknown') unclear.add(cellText(row[mapping.durum ?? -1]));
    else if (status) withStatus++;
    if (isOvertaxed(reading.invoice)) remarks.push({ rowNo, message: 'KDV, matrahın %20’sinden fazla.' });
    // Some lists give an invoice one row for each VAT rate, so a repeated one isn't dropped.
    const identity = identityOf(reading.invoice);
    // The first row stays the reference: if rows 5, 8 and 9 are alike, both 8 and 9 point to 5.
    // Row numbers start at 1, so a found one is never mistaken for none.
    const first = identity && firstRowOf.get(identity);
    if (first) isRepeated = true;
    if (first) remarks.push({ rowNo, message: `Aynı fatura ${first}. satırda da var; ikisi de sayıldı.` });
    else if (identity) firstRowOf.set(identity, rowNo);
  }
  await pause?.();
  // Moves counted invoices to the left out ones and drops their remarks. Invoices are matched as
  // objects, so a pass must return the very ones it was given, not copies.
  const leaveOut = (rowsOfOthers: ReadonlySet<FaturaSatiri>, message: string) => {
    if (!rowsOfOthers.size) return;
    satirlar = satirlar.filter((invoice) => !rowsOfOthers.has(invoice));
    const left = new Set(Array.from(rowsOfOthers, ({ rowNo }) => rowNo));
    remarks = remarks.filter(({ rowNo }) => !left.has(rowNo));
    leftOut.push(...Array.from(left, (rowNo) => ({ rowNo, message })));
  };
  leaveOut(itemsOfSameDay(ofSameDay), 'Üstündeki faturanın kalemi; listeye alınmadı.');
  const continued = continuedRows(satirlar, undated, ({ rowNo }) => hasText(rows[rowNo - 1] ?? []));
  // Rows taken back in are sorted into place, because the passes below judge a row by its
  // neighbours and `endsWithSum` looks at the end of the list. Their earlier entries in `leftOut`
  // go, or they would be both counted and reported as skipped.
  if (continued.length) {
    isRepeated = true;
    const counted = new Set(continued.map(({ rowNo }) => rowNo));
    satirlar = [...satirlar, ...continued].sort((a, b) => a.rowNo - b.rowNo);
    leftOut = leftOut.filter(({ rowNo }) => !counted.has(rowNo));
    remarks.push(
      ...continued.map(({ rowNo }) => ({
        rowNo,
        message: 'Tarihi ve numarası boş; üstündeki faturanın devamı sayıldı.',
      })),
    );
  }
  await pause?.();
  // With the newest first a sum stands above what it adds up.
  for (const ordered of [satirlar, satirlar.toReversed()])
    leaveOut(sumsBetween(ordered), 'Toplam ya da devir satırı; listeye alınmadı.');
  await pause?.();
  // Items are removed before `withOwnTotals` and `rowsOfWhole` run, so those two work on the
  // shortened list.
  if (isRepeated) leaveOut(itemsBelow(satirlar), 'Üstündeki faturanın kalemi; listeye alınmadı.');
  if (isRepeated) withOwnTotals(satirlar);
  // If each row is proven to repeat the whole amount, the further ones are left out. If not, they
  // stay counted and the user is asked through `ofRepeated`.
  const { further, isProven } = rowsOfWhole(isRepeated ? satirlar : [], rows);
  if (isProven) leaveOut(further, 'Faturanın tutarı üstteki satırında sayıldı; listeye alınmadı.');
  await pause?.();
  const odd = satirlar.filter((invoice) => !addsUp(invoice, rows[invoice.rowNo - 1] ?? [], mapping));
  // Many mismatches point to wrong columns rather than wrong invoices. With 6 of 10 odd there is
  // one doubt for the list; with 5 of 10 each row gets its own remark. An empty list isn't
  // misread.
  const isMisread = odd.length * 2 > satirlar.length;
  if (!isMisread)
    remarks.push(
      ...odd.map(({ rowNo }) => ({ rowNo, message: 'Matrah ile KDV’nin toplamı, toplam tutara uymuyor.' })),
    );
  await pause?.();
  // Remarked on only while at most half lack a number, so 5 of 10 are named and 6 of 10 are not: a
  // list that mostly has no numbers would fill the warnings with them.
  const unnumbered = satirlar.filter(({ belgeNo, ettn }) => !belgeNo && !ettn);
  if (unnumbered.length * 2 <= satirlar.length)
    remarks.push(
      ...unnumbered.map(({ rowNo }) => ({ rowNo, message: 'Fatura numarası boş; fatura sayıldı.' })),
    );
  const ofRepeated = `${formatInteger(further.size)} satır, numarası ve tutarı aynı olan başka bir satırla birlikte sayıldı. Tutar faturanın tamamıysa her faturanın tek satırda olduğu bir liste yükleyin.`;
  const doubts = [
    ...marked.doubts,
    ...(further.size && !isProven ? [ofRepeated] : []),
    ...(isMisread ? [oddSums(odd)] : []),
    ...(takenBack.length
      ? [
          `${formatInteger(takenBack.length)} faturanın satırında iade ya da iptal yazıyor (“${takenBack[0]}”); geçerli ve iade olmayan fatura sayıldı.`,
        ]
      : []),
    ...(endsWithSum(satirlar)
      ? [
          `${formatInteger(satirlar.at(-1)?.rowNo ?? 0)}. satırın tutarı üstündekilerin toplamına eşit; o da fatura sayıldı. Toplam satırıysa silip yeniden yükleyin.`,
        ]
      : []),
  ];
  // Each check is a function that runs only when its turn comes, so a pause fits between them. The
  // comparison with the list's printed totals is the last.
  for (const ask of [
    ...listDoubts(satirlar, rows, headerRow, mapping),
    () => totalDoubts(rows, headerRow, totalledColumns(satirlar, mapping)),
  ]) {
    await pause?.();
    doubts.push(...ask());
  }
  const message = `${formatInteger(withoutVat)} satırda toplam ve KDV yok; toplam olarak matrah alındı.`;
  // Where all bear words of their own, these are the list's for valid ones.
  const ofStatus = `Durumu ${Array.from(unclear, (state) => `“${state}”`).join(', ')} olan faturalar geçerli sayıldı.`;
  // The order decides what the limit cuts off: notes on the whole list and left out rows come
  // first, so remarks are the first to be hidden.
  const all = [
    ...(withoutVat ? [{ rowNo: 0, message }] : []),
    ...(mapping.toplam === null && mapping.kdv !== null && satirlar.length
      ? [{ rowNo: 0, message: 'Dosyada toplam sütunu yok; toplam olarak matrah ile KDV’nin toplamı alındı.' }]
      : []),
    ...(unclear.size && withStatus ? [{ rowNo: 0, message: ofStatus }] : []),
    ...leftOut,
    ...notes.map((note) => ({ rowNo: 0, message: note })),
    ...remarks,
  ];
  const warnings = all.slice(0, LISTED_WARNINGS);
  return {
    satirlar,
    iptaller,
    warnings,
    doubts,
    skipped: leftOut.length,
    hiddenWarningCount: all.length - warnings.length,
  };
}

/**
 * What a continuing row may take over from the invoice above. Amounts aren't here, since they must
 * be the row's own or they would be counted twice.
 */
const IDENTITY = [
  'tarih',
  'belgeNo',
  'ettn',
  'karsiVkn',
  'karsiUnvan',
  'tip',
  'senaryo',
  'paraBirimi',
  'kur',
] as const;

/**
 * A cell with letters that still reads as a number, as an amount with its currency may, doesn't
 * count as text.
 */
const hasText = (row: Row) => row.some((cell) => /\p{L}{2}/u.test(cellText(cell)) && !readNumber(cell).value);

/** Its day may stand only once, above all that were issued on it. */
const isInvoiceOfItsOwn = (row: Row, { belgeNo, ettn, karsiUnvan, karsiVkn }: MutabakatEslemesi): boolean =>
  [belgeNo, ettn].some((column) => /\d/.test(cellText(row[column ?? -1]))) &&
  [karsiUnvan, karsiVkn].some((column) => /\p{L}{2}|\d{9}/u.test(cellText(row[column ?? -1]))) &&
  !row.some((cell) => namesTotal(cell) || CARRIED.test(normalizeImportText(cell)));

/** A row of amounts with the day and number of the invoice above it; none where it has its own or names a sum. */
function belowInvoice(row: Row, above: Row, mapping: MutabakatEslemesi): Row | null {
  const isBlank = (key: (typeof IDENTITY)[number]) => !cellText(row[mapping[key] ?? -1]);
  const isSum = row.some((cell) => namesTotal(cell) || CARRIED.test(normalizeImportText(cell)));
  // "Geçen yıl aynı ay"
  const isOfOther = (['karsiUnvan', 'karsiVkn'] as const).some(
    (key) => !isBlank(key) && cellText(row[mapping[key] ?? -1]) !== cellText(above[mapping[key] ?? -1]),
  );
  // A party that is filled in but equal to the one above is no obstacle; a different one, or any
  // day or number of its own, is.
  if (isOfOther || !isBlank('tarih') || !isBlank('belgeNo') || !isBlank('ettn') || isSum) return null;
  // A copy, since the row itself is read again later. Only blank cells are filled, so a currency
  // or rate printed in the row stays.
  const filled = Array.from(row);
  for (const key of IDENTITY) {
    const column = mapping[key];
    if (column !== null && isBlank(key)) filled[column] = above[column];
  }
  return filled;
}

/**
 * Enough rows to judge a column by, without going through a long list for each candidate.
 */
const COMPARED_ROWS = 200;

/** "TL Karşılığı" beside amounts in several currencies and no rate: those of invoices in lira are the same there. */
function totalInLira(
  rows: readonly Row[],
  headerRow: number,
  { paraBirimi, kur, toplam, matrah }: MutabakatEslemesi,
): number | null {
  // Without a column of totals the base is what the lira amounts are compared with.
  const total = toplam ?? matrah;
  if (paraBirimi === null || kur !== null || total === null) return null;
  const numberIn = (row: Row, column: number) => readNumber(row[column]).value?.toNumber() ?? 0;
  // Rows without an amount or a currency prove nothing either way and are set aside.
  const compared = rows
    .slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS)
    .filter((row) => numberIn(row, total) && cellText(row[paraBirimi]));
  const column = (rows[headerRow] ?? []).findIndex((heading, at) => {
    if (at === total || !/\b(tl|try|upb|yerel|ulusal)\b/.test(normalizeImportText(heading))) return false;
    // Lira rows must show the same amount in both columns and the others a different one. 500 TL
    // beside 500 and 100 USD beside 3.400 fit; 100 USD beside 100 rules the column out.
    const isSame = (row: Row) => Math.abs(numberIn(row, at) - numberIn(row, total)) < 0.01;
    // `every` is true of an empty list, so without rows to compare the heading alone would be
    // enough.
    return (
      compared.length > 0 &&
      compared.every((row) => numberIn(row, at) !== 0 && isSame(row) === isLira(row[paraBirimi]))
    );
  });
  return column < 0 ? null : column;
}

/** "KDV" may hold the rate: then it is a legal one in every row, and no VAT of the amounts beside it. */
function areRates(
  rows: readonly Row[],
  headerRow: number,
  { matrah, kdv, toplam }: MutabakatEslemesi,
): boolean {
  if (kdv === null) return false;
  if (isVatRate(rows[headerRow]?.[kdv])) return true;
  // Total rows are set aside: their VAT is a sum and would speak against a column of rates.
  const below = rows
    .slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS)
    .filter((row) => vatRateOf(row[kdv]) && !row.some(namesTotal));
  const taxed = below.flatMap((row) => {
    const [base, total] = [matrah, toplam].map((column) =>
      column === null ? null : readNumber(row[column]).value?.abs().toNumber(),
    );
    const vat = vatRateOf(row[kdv]);
    return vat && !row.some(namesTotal) ? [{ vat, base, total }] : [];
  });
  // With 1.000 and 1.200 beside it, 20 is a rate, as 1.000 × 1,20 gives the total; with 1.020 as
  // the total it is an amount. Where base or total is missing, it counts as a rate unless it could
  // be the VAT of the base, which is then the total less the value if need be.
  const isRate = ({ vat, base, total }: (typeof taxed)[number]) =>
    base && total
      ? Math.abs(base * (1 + vat / 100) - total) < 1
      : !isVatOf(vat * 100, (base ?? (total ?? 0) - vat) * 100);
  // "Komisyon": 100 beside "KDV": 20
  const isOfColumn = (rows[headerRow] ?? []).some(
    (_, column) =>
      ![kdv, matrah, toplam].includes(column) &&
      matrah === null &&
      below.length > 0 &&
      below.every((row) => {
        // Compared in hundredths. A zero or unreadable cell in a single row is enough to rule the
        // column out.
        const [vat, base] = [kdv, column].map((at) =>
          Math.round((readNumber(row[at]).value?.toNumber() ?? 0) * 100),
        );
        return vat && base && isVatOf(vat, base, 0);
      }),
  );
  if (isOfColumn) return false;
  // Of 100 lira it is both.
  const isOfHundred = ({ base }: (typeof taxed)[number]) => base === 100;
  // One row that doesn't fit makes the column one of amounts. Where all bases are 100 the two
  // readings can't be told apart and amounts are assumed. Without rows to judge both `every` calls
  // are true, so the answer is false.
  return taxed.every((row) => VAT_RATES.includes(row.vat) && isRate(row)) && !taxed.every(isOfHundred);
}

/** "İade", "İade Tutarı" */
const RETURNED = /^iade(ler)?$|\biade\b.*\b(tutar|toplam|matrah|bedel)/;

/** Goods sent back may have their amount in a column of their own, beside the sales. */
function isReturn({ matrahMinor, kdvMinor, toplamMinor }: Omit<FaturaSatiri, 'rowNo'>, cell: Cell): boolean {
  // A total of 120 with VAT of 20 matches a returned amount of 120 or of 100. Zero is ruled out,
  // or an empty cell could match an invoice whose amounts are zero.
  const minor = Math.round((readNumber(cell).value?.abs().toNumber() ?? 0) * 100);
  return minor !== 0 && [matrahMinor, toplamMinor, toplamMinor - (kdvMinor ?? 0)].includes(minor);
}

function asReturn<Invoice extends Omit<FaturaSatiri, 'rowNo'>>(invoice: Invoice): Invoice {
  // An invoice already marked as a return is left alone; negating it again would turn its sign
  // around.
  if (invoice.iade) return invoice;
  const { matrahMinor, kdvMinor, toplamMinor } = invoice;
  // Keeps null as null and zero as plain zero instead of -0.
  const negated = (amount: number | null) => amount && -amount;
  return {
    ...invoice,
    matrahMinor: negated(matrahMinor),
    kdvMinor: negated(kdvMinor),
    toplamMinor: -toplamMinor,
    iade: true,
  };
}

/** The base of a list that names what was sold before its discount: VAT and total know only what is left. */
function withoutDiscount<Invoice extends Omit<FaturaSatiri, 'rowNo'>>(
  invoice: Invoice,
  baseCell: Cell,
  discountCell: Cell,
): Invoice {
  const { matrahMinor, kdvMinor, toplamMinor } = invoice;
  const [base, discount] = [baseCell, discountCell].map((cell) => readNumber(cell).value?.toNumber());
  if (!base || !discount || !matrahMinor || kdvMinor === null) return invoice;
  // The discount is applied as a share of the printed base, so it holds even if `matrahMinor` is
  // in another currency than the cells. Base 1.000, discount 100, VAT 180 and total 1.080 leave
  // 90000, which with 18000 makes 108000, so the base becomes 900.
  const left = Math.round(matrahMinor * (1 - Math.abs(discount / base)));
  // Replaced only if the reduced base explains the total and really differs from the one read.
  // Taking total less VAT, not the rounded `left`, makes the three amounts agree exactly.
  return Math.abs(left + kdvMinor - toplamMinor) <= TOLERATED_MINOR &&
    Math.abs(matrahMinor - left) > TOLERATED_MINOR
    ? { ...invoice, matrahMinor: toplamMinor - kdvMinor }
    : invoice;
}

/** Of communication or lodging, which lists seldom have a column for. */
const HIGHEST_OTHER_TAX = 0.15;

/** Base and VAT are the total, less what was withheld, or with another tax or a discount that the row names. */
function addsUp(
  { matrahMinor, kdvMinor, toplamMinor }: FaturaSatiri,
  row: Row,
  mapping: MutabakatEslemesi,
): boolean {
  if (matrahMinor === null || kdvMinor === null) return true;
  // Compared without signs, so returns with negative amounts are judged like sales.
  const difference = Math.abs(matrahMinor + kdvMinor) - Math.abs(toplamMinor);
  if (Math.abs(difference) <= TOLERATED_MINOR) return true;
  // The total may fall short by at most the VAT: 1.000 and 200 with a total of 1.100 pass, as the
  // missing 100 can be withheld VAT.
  if (difference > 0 && difference <= Math.abs(kdvMinor)) return true;
  // In the other direction 15% of the base is allowed: 1.000 and 200 pass with a total of up to
  // 1.350.
  if (difference < 0 && -difference <= Math.abs(matrahMinor) * HIGHEST_OTHER_TAX) return true;
  // The three amount columns can't explain their own difference, so it is looked for in the row's
  // other cells.
  const used = [mapping.matrah, mapping.kdv, mapping.toplam];
  return row.some((cell, column) => {
    const { value } = used.includes(column) ? { value: null } : readNumber(cell);
    return value && Math.abs(Math.abs(difference) - value.abs().toNumber() * 100) <= TOLERATED_MINOR;
  });
}

/**
 * Quotes the first such invoice as an example. It is called only when more than half are odd, so
 * there is one, and the zeros stand in for amounts that are null.
 */
function oddSums(invoices: readonly FaturaSatiri[]): string {
  const [first] = invoices;
  const base = formatMoneyMinor(first?.matrahMinor ?? 0);
  return `${formatInteger(invoices.length)} faturada matrah ile KDV’nin toplamı, toplam tutara uymuyor: ${first?.rowNo}. satırda matrah ${base}, KDV ${formatMoneyMinor(first?.kdvMinor ?? 0)}, toplam ${formatMoneyMinor(first?.toplamMinor ?? 0)}. Sütunlar yanlış eşlenmiş olabilir.`;
}

function totalledColumns(invoices: readonly FaturaSatiri[], mapping: MutabakatEslemesi) {
  // Indexed like `rows`, from 0, so an invoice with `rowNo` 7 is at 6. Rows without an invoice
  // stay undefined, which keeps them apart from invoices whose amount is missing and counts as 0.
  const byRow = new Array<FaturaSatiri | undefined>((invoices.at(-1)?.rowNo ?? 0) + 1);
  for (const invoice of invoices) byRow[invoice.rowNo - 1] = invoice;
  return (['matrah', 'kdv', 'toplam'] as const).flatMap((key) => {
    const column = mapping[key];
    if (column === null) return [];
    const amountAt = (at: number) => {
      const invoice = byRow[at];
      return invoice && (invoice[`${key}Minor`] ?? 0);
    };
    // Offers `get` and `has` as a Map does, so the three columns share one array instead of each
    // filling a Map.
    const amounts = { get: amountAt, has: (at: number) => byRow[at] !== undefined };
    return { label: MUTABAKAT_SUTUN_ADLARI[key].toLocaleLowerCase('tr'), column, amounts };
  });
}
