/*
 * Turns a sheet with a loan's payment plan into instalments and words, in Turkish, what the user
 * should compare with the contract. `extractPlanLines` reads the rows below the headings through a
 * `Mapping` and keeps the sheet row of each line. `planDoubts` goes back to the cells by these row
 * numbers, so it needs the same sheet and mapping that the lines were read with. `planFileRows`
 * then gives either rows sorted by day or errors. `extractPlanMeta` needs no mapping and looks for
 * the loan's facts by their labels. No state is kept between calls.
 */
import { compareKeys } from '../../dates/compare-keys.ts';
import { isIsoDate } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import { currencyOfHeading } from '../../kur/heading-currency.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { normalizeImportText, readDate } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { answerIn, hasFailed, type RowState, rowState } from '../../sheets/row-state.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { formatMonth } from '../../text/dates.ts';
import { formatNumber } from '../../text/display.ts';
import { parseImportCurrency, parseImportDate, parseImportMoney } from './cells.ts';
import {
  bodyRows,
  isLabel,
  isMapped,
  labels,
  type Mapping,
  ownTotalWarnings,
  statedCurrency,
  unitReader,
} from './mapping.ts';
import { headerScore } from './plan-headers.ts';
import {
  ADDED,
  besideAmounts,
  INTEREST,
  NO_PART,
  namesSupport,
  oddInstalments,
  PRINCIPAL,
  paidOfAmounts,
  supportIn,
} from './plan-parts.ts';
import { problemsOf } from './product-lines.ts';

/**
 * A row is dropped when one of its cells is exactly such a word after normalising; looser mentions
 * go through `namesTotal`, from which numbered rows are exempt.
 */
const TOTAL_WORDS = labels('toplam, toplamlar, genel toplam, genel toplamlar, total');
/** Others stand in its place. */
const RESTRUCTURED = /^yapilandiril(di|mis)$/;
const DRAWING = /^(kredi )?(kullandirim|kullanim)i?$/;
/**
 * Also fits days that don't exist, such as 31.02.2026, so that such a row stays with a problem
 * instead of being taken for a note.
 */
const DATE_LIKE = /\d{1,4}[./-]\d\d?[./-]\d{1,4}/;
const MOST_STATED_INSTALLMENTS = 360;

/** The column may hold a word, a mark, the day of the payment or what was paid. */
function stateReader(heading: string): (cell: Cell) => RowState | null {
  // Under a heading that speaks of a date, a readable day means paid, and anything else leaves the
  // state open.
  if (/\b(tarih|gun|date)/.test(normalizeImportText(heading)))
    return (cell) => (parseImportDate(cell) ? 'done' : null);
  // The order matters: a restructured row must become `void` before the general readers see it,
  // and a failed payment must count as waiting before its cell is read as a yes or no. An amount
  // gives null, because what was paid in money is worked out by `paidOfAmounts`.
  return (cell) => {
    const text = normalizeImportText(cell);
    if (RESTRUCTURED.test(text)) return 'void';
    if (hasFailed(cell)) return 'waiting';
    const answer = answerIn(cell);
    if (answer !== null) return answer ? 'done' : 'waiting';
    return parseImportMoney(cell) === null ? rowState(cell) : null;
  };
}

export interface PlanFileLine {
  /**
   * Counted from 1 as in the sheet, so the row itself is `rows[sourceRow - 1]`.
   */
  sourceRow: number;
  number: string;
  /** The day, else what its cell holds. */
  due: string;
  /**
   * In minor units and already brought to whole lira; null where the cell couldn't be read. A line
   * never has 0, as such rows are left out.
   */
  amountMinor: number | null;
  /** What the amount's cell holds. */
  amount: string;
  /**
   * A line paid in full keeps its whole amount here and has a `paidMinor` of 0; one paid in part
   * has only the rest as its amount.
   */
  paid: boolean;
  /** What its list says of it in words that nobody knows; empty else. */
  state: string;
  /** What was paid already of an instalment that is still open; its amount is what is left. */
  paidMinor: number;
  /**
   * Empty for a usable line. One filled problem is enough for `planFileRows` to give no rows.
   */
  problem: string;
}

/** A numbered row stays though its date can't be read: an instalment must not vanish unseen. */
export function extractPlanLines(sheet: SheetData, mapping: Mapping): PlanFileLine[] {
  // Without both columns, or with one column for both, no instalment can be told, so the result is
  // empty rather than an error.
  if (!isMapped(mapping, 'date') || !isMapped(mapping, 'amount') || mapping.date === mapping.amount)
    return [];
  const columns = [sheet.rows, mapping.header ?? -1, mapping.amount ?? -1] as const;
  const stateOf = stateReader(cellText(sheet.rows[mapping.header ?? -1]?.[mapping.paid ?? -1]));
  const [beside, paidOf] = [besideAmounts(...columns), paidOfAmounts(...columns)];
  // The scale is applied only to the values that are returned. Until then all sums and comparisons
  // are in the sheet's own figures: where the list is in thousands, 1250 minor becomes 1,250,000
  // at the very end.
  const inUnit = unitReader(sheet.rows);
  const inWholeLira = (minor: number) => inUnit(minor, 'TRY') ?? minor;
  // The amounts of the rows kept so far, without what is added from other columns, since a sum at
  // the bottom of the column covers only the column itself.
  const above: number[] = [];
  return bodyRows(sheet, mapping).flatMap(({ place: { sourceRow }, row, cell }) => {
    const [due, dueText, number] = [
      parseImportDate(cell('date')),
      cellText(cell('date')),
      cellText(cell('number')),
    ];
    // A date cell that scores as a date heading belongs to headings repeated further down, not to
    // an instalment.
    if (row.some((one) => isLabel(one, TOTAL_WORDS)) || headerScore(dueText, 'date')) return [];
    // A number from 1 to 999 makes a row an instalment if its date cell holds anything or the row
    // reaches as far as the amount column. A lone number in a short row isn't enough.
    const numbered =
      /^\d{1,3}$/.test(number) && Number(number) > 0 && (dueText || row.length > (mapping.amount ?? 0));
    // Titles and notes end here. A row whose day can't be read passes if it looks like a date or
    // is numbered, and gets its problem below.
    if (!due && !DATE_LIKE.test(dueText) && !readDate(dueText) && !numbered) return [];
    const own = parseImportMoney(cell('amount'));
    // The sum of all may stand there without a word.
    const isSum =
      above.length > 1 && !/\d/.test(number) && above.reduce((sum, minor) => sum + minor, 0) === own;
    // After 100 and 200, an unnumbered 300 is taken for their sum. Without a number column it
    // could just as well be a real instalment, so it is only dropped where the other rows could
    // have shown a number.
    if (isSum && isMapped(mapping, 'number')) return [];
    // With 1000 in the amount column, 50 beside it and 400 paid, the whole is 1050 and 650 stays
    // open. Paid 1000, it counts as settled, because the payment is compared with the column's own
    // amount; the line then keeps 1050. An unreadable amount stays null throughout.
    const wholeMinor = own === null ? null : own + beside.of(row);
    const paidMinor = paidOf(row);
    const isPaidWhole = wholeMinor !== null && paidMinor > 0 && paidMinor >= (own ?? 0);
    const amountMinor = wholeMinor && !isPaidWhole ? wholeMinor - paidMinor : wholeMinor;
    // The drawing of the loan, with which some banks begin, or a month before its first payment.
    if (amountMinor === 0) return [];
    // Numbered rows are exempt, so an instalment doesn't vanish because one of its cells mentions
    // a total or the drawing.
    if (!numbered && row.some((one) => namesTotal(one) || DRAWING.test(normalizeImportText(one)))) return [];
    const state = stateOf(cell('paid'));
    // This has to come before the push below, else a replaced instalment would count towards the
    // sum that is looked for.
    if (state === 'void') return [];
    const amountProblem = amountMinor ? '' : 'Taksit tutarı kontrol edilmeli.';
    above.push(own ?? 0);
    return {
      sourceRow,
      number,
      due: due || dueText,
      amountMinor: amountMinor && inWholeLira(amountMinor),
      amount: cellText(cell('amount')),
      // The day of a payment says nothing of its amount.
      paid: isPaidWhole || (state === 'done' && !paidMinor),
      state: state === 'unknown' ? cellText(cell('paid')) : '',
      paidMinor: isPaidWhole ? 0 : inWholeLira(paidMinor),
      problem: due ? amountProblem : 'Vade kontrol edilmeli.',
    };
  });
}

/** "Ara Ödeme", "Dosya Masrafı": what may be paid beside the instalments. */
const MAYBE_OWED =
  /^(?!.*(tarih|gun|toplam|kalan|bakiye|donem|durum|\bno\b|sayisi|oran|oden(en|di|mis)|tahsil)).*(odeme|masraf|ucret|balon|pesinat)/;

/**
 * May contain -1 for fields without a column, which equals no real column index.
 */
const fieldColumns = ({ header: _, ...fields }: Mapping): ReadonlySet<number> =>
  new Set(Object.values(fields));

const LENDER = /^(banka(si)?|kurum|finans kurulusu|kredi|sozlesme|hesap)( (adi|no|numarasi|ismi|kodu))?$/;

/** The headings of several loans' columns whose sum the amounts are. */
function loansInColumns({ rows }: SheetData, mapping: Mapping, lines: readonly PlanFileLine[]): string[] {
  // Goes back to the raw cells, because the lines hold amounts that may have been scaled, added to
  // or reduced by payments.
  const own = lines.map(({ sourceRow }) => rows[sourceRow - 1] ?? []);
  const minorIn = (row: Row, column: number) => parseImportMoney(row[column]) ?? 0;
  const read = fieldColumns(mapping);
  const loans = (rows[mapping.header ?? -1] ?? []).flatMap((cell, column) => {
    const heading = normalizeImportText(cell);
    // A loan's own parts add up to its instalment, too: "Taksit Anapara", "Taksit Faiz".
    const isPart = PRINCIPAL.test(heading) || INTEREST.test(heading);
    const isLoan = /taksit|kredi|bank/.test(heading) && !isPart && !read.has(column);
    return isLoan && own.some((row) => minorIn(row, column)) ? [{ column, heading: cellText(cell) }] : [];
  });
  // Every line must add up: 300 under one loan and 200 under the other make 500 in the amount
  // column. Unreadable cells count as 0. A single matching column would only repeat the amounts,
  // so at least two are needed.
  const isSum = own.every(
    (row) =>
      minorIn(row, mapping.amount ?? -1) === loans.reduce((sum, { column }) => sum + minorIn(row, column), 0),
  );
  return loans.length > 1 && isSum ? loans.map(({ heading }) => heading) : [];
}

/** The first number that is missing between the first instalment and the last. */
function missingNumber(lines: readonly PlanFileLine[]): number | undefined {
  // The numbers 1, 2, 4, 5 span 4 and are 4 in count, so 8 > 4 holds and 3 is found. 10, 250 and
  // 900 are too sparse to be a count. Without any numbers the span is -Infinity, the array is
  // empty and nothing is missing.
  const numbers = new Set(lines.flatMap(({ number }) => (/^\d{1,3}$/.test(number) ? Number(number) : [])));
  const [first, last] = [Math.min(...numbers), Math.max(...numbers)];
  // Numbers that don't count up are those of something else.
  return numbers.size * 2 > last - first
    ? Array.from({ length: last - first }, (_, at) => first + at).find((number) => !numbers.has(number))
    : undefined;
}

const FEWEST_INTERVALS = 3;

/** The first month without an instalment where all others follow each other at the same distance. */
function missingMonth(lines: readonly PlanFileLine[]): string | null {
  // January, February, March, May and June give the steps 1, 1, 2, 1. The smallest is the plan's
  // rhythm, the only other one follows March, and March plus one step is April. Quarterly plans
  // work alike with 3, 3, 6, 3.
  const months = [...new Set(lines.flatMap(({ due }) => (isIsoDate(due) ? [due.slice(0, 7)] : [])))].sort();
  const numberOf = (month = '') => Number(month.slice(0, 4)) * 12 + Number(month.slice(5));
  const steps = months.slice(1).map((month, at) => numberOf(month) - numberOf(months[at]));
  const step = Math.min(...steps);
  const gaps = steps.flatMap((own, at) => (own === step ? [] : [at]));
  const [gap, another] = gaps;
  // A second irregular step means that the plan has no fixed rhythm, and with three steps or fewer
  // there is too little to tell one.
  if (gap === undefined || another !== undefined || steps.length <= FEWEST_INTERVALS) return null;
  return formatMonth(addMonthsClamped(`${months[gap]}-01`, step).slice(0, 7));
}

/** A column that is called like the instalments and asks for more than they do: those of a changed plan. */
function otherInstalments({ rows }: SheetData, mapping: Mapping, lines: readonly PlanFileLine[]): string[] {
  // Support is added before comparing: with an instalment of 1000 and support of 100, a column
  // showing 1100 is merely the unsupported instalment, while 1200 points to another plan. One such
  // line is enough.
  const { header = -1, amount = -1 } = mapping;
  const own = lines.map(({ sourceRow }) => rows[sourceRow - 1] ?? []);
  const minorIn = (row: Row, column: number) => parseImportMoney(row[column]) ?? 0;
  const currency = currencyOfHeading(cellText(rows[header]?.[amount]));
  return (rows[header] ?? []).flatMap((cell, column) =>
    !fieldColumns(mapping).has(column) &&
    headerScore(cell, 'amount') >= NAMED_INSTALMENT &&
    currencyOfHeading(cellText(cell)) === currency &&
    own.some((row) => minorIn(row, column) > minorIn(row, amount) + supportIn(row, rows[header] ?? []))
      ? [cellText(cell)]
      : [],
  );
}
const NAMED_INSTALMENT = 8;

/** "Faiz Desteği": what may lower an instalment, or raise it. */
const isUnknown = (heading: string): boolean =>
  ![NO_PART, PRINCIPAL, INTEREST, ADDED].some((known) => known.test(heading)) &&
  !/\b(karsilig\w*|kumulatif|doviz|tl|usd|eur|gbp|bank\w*|firma|kredi)\b/.test(heading);

/** What was taken for granted of the instalments, for the user to compare with his contract. */
export function planDoubts(sheet: SheetData, mapping: Mapping, lines: readonly PlanFileLine[]): string[] {
  const { assumed, held } = besideAmounts(sheet.rows, mapping.header ?? -1, mapping.amount ?? -1);
  const heading = cellText(sheet.rows[mapping.header ?? -1]?.[mapping.amount ?? -1]);
  const [unclear, partly] = [
    lines.filter(({ state }) => state),
    lines.filter(({ paidMinor }) => paidMinor > 0),
  ];
  // Where one column serves as both number and amount, equal instalments would look like a
  // numbering that starts again.
  const isNumbered = mapping.number !== mapping.amount;
  const restart = lines.find(({ number }, at) =>
    lines.slice(0, at).some((above) => isNumbered && number && above.number === number),
  );
  // More than one distinct value in an unread lender or contract column hints at several loans;
  // empty cells don't count as a value.
  const lenders = (sheet.rows[mapping.header ?? -1] ?? []).findIndex(
    (cell, column) =>
      LENDER.test(normalizeImportText(cell)) &&
      !fieldColumns(mapping).has(column) &&
      new Set(lines.flatMap(({ sourceRow }) => cellText(sheet.rows[sourceRow - 1]?.[column]) || [])).size > 1,
  );
  const loans = loansInColumns(sheet, mapping, lines);
  // "Erken Kapama" where the others have their number.
  const worded = lines.filter(({ number }) => /\p{L}{3}/u.test(number));
  // Words are worth a mention only as the exception: one among twelve lines is listed, but where
  // half or more have them, they are this plan's way of numbering.
  const areOthers = worded.length > 0 && worded.length * 2 < lines.length;
  const missing = missingNumber(lines);
  const { odd, leftMinor } = oddInstalments(sheet.rows, mapping.header ?? -1, mapping.amount ?? -1);
  // `indexOf` compares by identity, so `oddInstalments` has to return row objects of this very
  // array; a copy would be shown as row 0.
  const contradicted = odd.map((row) => `${sheet.rows.indexOf(row) + 1}. satır`);
  // Counts the surplus: twelve lines with eleven distinct pairs of day and amount give 1.
  const again = lines.length - new Set(lines.map(({ due, amountMinor }) => `${due} ${amountMinor}`)).size;
  const skipped = missingMonth(lines);
  const others = otherInstalments(sheet, mapping, lines);
  const isWhole = /toplam|odenecek|dahil/.test(normalizeImportText(heading));
  const isPrincipal = PRINCIPAL.test(normalizeImportText(heading));
  const headings = sheet.rows[mapping.header ?? -1] ?? [];
  // The amounts are what the company pays; the whole instalments stand beside them.
  const isOwnPart = headings.some((_, column) =>
    lines.every(({ sourceRow, amountMinor }) => {
      // With 900 as the instalment and 100 of support, a column with 1000 fits. It must fit on
      // every line, and then the support columns need no warning below, as the amounts already
      // leave them out.
      const row = sheet.rows[sourceRow - 1] ?? [];
      const support = supportIn(row, headings);
      return support > 0 && parseImportMoney(row[column]) === (amountMinor ?? 0) + support;
    }),
  );
  // A column is named only if some line has a nonzero amount in it and its heading may change what
  // is owed. An amount heading that speaks of a total or of what is payable silences them all.
  const besides = headings.flatMap((cell, column) => {
    const name = normalizeImportText(cell);
    if (isOwnPart && namesSupport(cell)) return [];
    const isRead =
      fieldColumns(mapping).has(column) || [ADDED, PRINCIPAL, INTEREST].some((known) => known.test(name));
    const isOwed = lines.some(({ sourceRow }) => parseImportMoney(sheet.rows[sourceRow - 1]?.[column]));
    return !isRead &&
      !isWhole &&
      isOwed &&
      (MAYBE_OWED.test(name) || namesSupport(cell) || (!isPrincipal && isUnknown(name)))
      ? [cellText(cell)]
      : [];
  });
  const numbersOf = (own: readonly PlanFileLine[]) =>
    own.map(({ sourceRow }) => `${sourceRow}. satır`).join(', ');
  // Each pair is a condition and its message. The messages are built whether or not the condition
  // holds, so they must cope with missing values, as `restart?.sourceRow` does. Some conditions
  // exclude others to avoid telling the same thing twice: a missing number hides the missing
  // month, and restarted numbers hide the duplicates and the lender column.
  const doubts = problemsOf(
    [missing !== undefined, `${missing} numaralı taksit dosyada yok; satırı eksik olabilir.`],
    [
      contradicted.length > 0,
      `Tutarları anapara, faiz ya da kalan anaparayla uyuşmayan satırlar var: ${contradicted.join(', ')}. Tutar yanlış ya da üstündeki bir satır eksik olabilir.`,
    ],
    [
      leftMinor > 0,
      `Son satırdan sonra krediden ${formatNumber(minorToDecimal(leftMinor), 2)} anapara kalıyor; planın sonu eksik olabilir.`,
    ],
    [
      others.length > 0,
      `“${heading}” okundu, ama ${others.map((name) => `“${name}”`).join(', ')} sütunundaki tutarlar daha yüksek. Plan değiştiyse o sütunu seçin.`,
    ],
    [
      assumed.length > 0,
      `“${heading}” sütununun ${assumed.join(', ')} tutarlarını içerip içermediği dosyadan anlaşılmıyor; taksitlere eklendiler. İçeriyorsa bankanın planıyla karşılaştırıp toplamı gösteren bir sütun seçin.`,
    ],
    [
      held.length > 0,
      `“${heading}” sütununun ${held.join(', ')} tutarlarını içerdiği varsayıldı; dosya bunu göstermiyor. Bankanın planıyla karşılaştırın.`,
    ],
    [
      unclear.length > 0,
      `Durumu ${[...new Set(unclear.map(({ state }) => `“${state}”`))].join(', ')} olan taksitler ödenmemiş sayıldı: ${numbersOf(unclear)}.`,
    ],
    [
      restart !== undefined,
      `Taksit numaraları ${restart?.sourceRow}. satırda yeniden başlıyor; dosyada birden çok kredi olabilir. Başka kredilerin satırlarını çıkarın.`,
    ],
    [
      restart === undefined && again > 0,
      `${again} taksitin günü ve tutarı başka bir taksitinkiyle aynı; satır iki kez kopyalanmış ya da başka bir kredinin olabilir. Fazla satırları çıkarın.`,
    ],
    [
      missing === undefined && skipped !== null,
      `Taksitler arasında ${skipped} ayı yok; satırı eksik olabilir.`,
    ],
    [
      restart === undefined && lenders >= 0,
      `“${cellText(sheet.rows[mapping.header ?? -1]?.[lenders])}” sütununa göre dosyada birden çok kredi olabilir. Başka kredilerin satırlarını çıkarın.`,
    ],
    [
      loans.length > 0,
      `“${heading}” sütunu ${loans.map((name) => `“${name}”`).join(', ')} sütunlarının toplamı; dosyada birden çok kredi olabilir. Bu kredinin sütununu seçin.`,
    ],
    [
      besides.length > 0,
      `${besides.map((name) => `“${name}”`).join(', ')} sütunundaki tutarlar taksitlere eklenmedi ve onlardan düşülmedi. Ödenecek tutarı değiştiriyorlarsa taksitleri düzeltin.`,
    ],
    [
      areOthers,
      `${worded.map(({ number, sourceRow }) => `“${number}” (${sourceRow}. satır)`).join(', ')} da taksit sayıldı. Ödenecek bir tutar değilse satırını çıkarın.`,
    ],
    [partly.length > 0, `Bir kısmı ödenmiş taksitler kalan tutarlarıyla alındı: ${numbersOf(partly)}.`],
  );
  // All lines get the one currency that the sheet states, or an empty one, so the check of the
  // totals isn't skipped for mixed currencies.
  const read = lines.map(({ sourceRow }) => ({
    sourceRow,
    currency: statedCurrency(sheet, mapping) ?? '',
  }));
  return [...doubts, ...ownTotalWarnings(sheet.rows, mapping.header ?? -1, [mapping.amount ?? -1], read)];
}

/** No rows while any line has an error. */
export function planFileRows(lines: readonly PlanFileLine[]) {
  // The day's problem takes precedence over the amount's in `extractPlanLines`, so a valid day
  // here means that the amount is at fault.
  const errors = lines
    .filter(({ problem }) => problem)
    .map(
      ({ sourceRow, due }) => `${sourceRow}. satır: ${isIsoDate(due) ? 'taksit tutarı' : 'vade'} okunamadı.`,
    );
  // The sort is stable: instalments of the same day keep the order of the lines.
  const rows = lines
    .flatMap(({ due, amountMinor, paid }) =>
      amountMinor && !errors.length ? { dueDate: due, totalMinor: amountMinor, paid } : [],
    )
    .sort((a, b) => compareKeys(a.dueDate, b.dueDate));
  return { rows, errors };
}

const FACT_LABELS = {
  drawn: /^(kullanilan (kredi )?tutari?|(kredi|kullandirim|finansman) tutari|kredi anaparasi|loan amount)$/,
  principal: /^(guncel anapara( bakiyesi)?|mevcut anapara|current principal)$/,
  drawnDate: /^(kullanilan tarih|(kredi )?(kullandirim|kullanim) tarihi|drawdown date)$/,
  currency: /^((kredi )?para birimi|doviz cinsi|currency)$/,
  count: /^(taksit (sayisi|adedi)|number of installments)$/,
};

function statedCount(cell: Cell): number | null {
  // "12 ay" gives NaN and an empty cell 0, and both are refused, so the search goes on to the next
  // cell.
  const count = Number(cellText(cell));
  return Number.isInteger(count) && count >= 1 && count <= MOST_STATED_INSTALLMENTS ? count : null;
}

/** What the file says of the loan; a value stands behind its label's colon or in the next two cells. */
export function extractPlanMeta(rows: readonly Row[]) {
  const labelled = rows.flatMap((row) =>
    row.flatMap((cell, column) => {
      // Only text can be a label. "Kredi Tutarı: 100.000" gives the label before the first colon
      // and the rest as its first value; later colons are put back, as they belong to the value.
      if (typeof cell !== 'string') return [];
      const [name, ...rest] = cell.split(':');
      return { label: normalizeImportText(name), values: [rest.join(':'), row[column + 1], row[column + 2]] };
    }),
  );
  // Takes the first readable value of each matching label and skips labels without one, so the
  // result follows the order of the sheet.
  const stated = <Value>(wanted: RegExp, read: (cell: Cell) => Value | null): Value[] =>
    labelled
      .filter(({ label }) => wanted.test(label))
      .flatMap(({ values }) => values.map(read).find((value) => value !== null) ?? []);
  // Amounts and the day come from the first label that has a value, currency and count from the
  // last. The `|| null` turns empty results into misses, so that the next cell is tried.
  return {
    drawnAmountMinor: stated(FACT_LABELS.drawn, parseImportMoney).at(0) ?? null,
    principalMinor: stated(FACT_LABELS.principal, parseImportMoney).at(0) ?? null,
    drawnDate: stated(FACT_LABELS.drawnDate, (cell) => parseImportDate(cell) || null).at(0) ?? '',
    currency: parseImportCurrency(stated(FACT_LABELS.currency, (cell) => cellText(cell) || null).at(-1)),
    expectedCount: stated(FACT_LABELS.count, statedCount).at(-1) ?? null,
  };
}
