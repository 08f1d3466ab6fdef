/*
 * Reads the letters of credit that a customer has to pay from one sheet. `detectLcMapping` finds
 * the heading row and its columns, and `extractLcLines` takes that mapping, which may have been
 * changed in between, and walks the rows below. Rows that name a bank or a currency for those
 * after them are remembered, while totals, other products, export letters and settled ones are set
 * aside. Once all rows are read, `withoutAmended` goes over the lines, and the sums in the
 * warnings are taken from what it leaves.
 */
import { isIsoDate } from '../../dates/iso-date.ts';
import { currencyOfSection } from '../../kur/title-currency.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { partyInAll } from '../../sheets/list-owners.ts';
import { totalWatcher } from '../../sheets/list-total.ts';
import { cellText, isEmptyRow, type Row, type SheetData } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { withoutAmended } from './amendments.ts';
import { type BankFinder, CHOOSE_BANK } from './bank-names.ts';
import { currencyOfLine, isTotalLabel, parseImportDate, parseImportMoney } from './cells.ts';
import { LC_IMPORT_MAX_LINES } from './limits.ts';
import {
  AMOUNT_LABELS,
  amountColumn,
  assertDistinctColumns,
  assertLineCount,
  BANK_LABELS,
  bestOf,
  bodyRows,
  CURRENCY_LABELS,
  DUE_LABELS,
  headRows,
  isLabel,
  isLiraFor,
  isMapped,
  labels,
  type Mapping,
  mappingOf,
  NO_MAPPING,
  ownTotalWarnings,
  partsColumn,
  statedCurrency,
  titlesOf,
  unitReader,
} from './mapping.ts';
import { otherProducts, otherProductsWarning, sumWarnings, usedWarning } from './product-doubts.ts';
import {
  alreadyPaid,
  LONGEST_TEXT,
  leftOf,
  namesDocument,
  type ProductLine,
  paidPart,
  problemsOf,
  settledRows,
  settledWarning,
  statesWhole,
  unclearWarning,
} from './product-lines.ts';

/** The day on which the documents are paid: beside it, the letter's own is only the last on which they may be presented. */
const PAYMENT_LABELS = labels(
  'police vadesi, police vade tarihi, vesaik vadesi, vesaik vade tarihi, odeme vadesi, maturity, maturity date',
);
/**
 * Used twice: as the last choice for the due column, and to find the letter's last day for
 * documents payable at sight.
 */
const EXPIRY_LABELS = labels(
  'akreditif vadesi, akreditif vade tarihi, son gecerlilik, son gecerlilik tarihi, gecerlilik tarihi, expiry, expiry date',
);

const LC_HEADER_LABELS = {
  due: [...DUE_LABELS, ...PAYMENT_LABELS, ...EXPIRY_LABELS],
  amount: [
    ...AMOUNT_LABELS,
    'akreditif tutari',
    'akreditif bakiyesi',
    'doviz tutari',
    'l c amount',
    'lc amount',
  ],
  bank: [...BANK_LABELS, 'amir banka', 'issuing bank'],
  currency: CURRENCY_LABELS,
  reference: labels(
    'referans, referans no, referans numarasi, ref no, akreditif no, akreditif numarasi, dosya no, reference, l c number, lc number, l c no, lc no',
  ),
  direction: labels(
    'akreditif turu, akreditif tipi, akreditif cinsi, islem turu, islem tipi, ithalat ihracat, ihracat ithalat, ithalat / ihracat, yon, tur, turu, tip, tipi, type',
  ),
};

/**
 * Candidates without due or amount are filtered out beforehand, so the smaller points decide. A
 * bank outweighs currency and reference together: 10 + 10 + 4 = 24 against 10 + 10 + 2 + 1 = 23.
 */
const POINTS = Object.entries({ due: 10, amount: 10, bank: 4, currency: 2, reference: 1 });
const isReadable = (mapping: Mapping) => isMapped(mapping, 'due') && isMapped(mapping, 'amount');

/**
 * The second `mappingOf` overrides the due column of the first. If any heading is a payment label,
 * only those labels are tried, so a list with both "Akreditif Vadesi" and "Poliçe Vadesi" is read
 * by the latter. Otherwise all due labels are.
 */
export const detectLcMapping = (rows: readonly Row[]): Mapping =>
  bestOf(
    headRows(rows)
      .map((headings, header) => ({
        ...mappingOf(headings, header, LC_HEADER_LABELS),
        ...mappingOf(headings, header, {
          due:
            [PAYMENT_LABELS, LC_HEADER_LABELS.due].find((known) =>
              headings.some((heading) => known.includes(heading)),
            ) ?? [],
        }),
        amount: amountColumn(rows, header, LC_HEADER_LABELS.amount),
      }))
      .filter(isReadable)
      .map((mapping) => ({ ...mapping, amount: partsColumn(rows, mapping) })),
    (mapping) =>
      POINTS.reduce((score, [field, points]) => score + (isMapped(mapping, field) ? points : 0), 0),
  ) ?? NO_MAPPING;

/**
 * The due date is tested for its form and not for being empty, since `due` holds the cell's own
 * text where no date could be read.
 */
const lcProblems = ({
  bankId,
  due,
  amountMinor,
  currency,
  reference,
}: Omit<ProductLine, 'problems'>): string[] =>
  problemsOf(
    [!bankId, CHOOSE_BANK],
    [!isIsoDate(due), 'Vade geçersiz.'],
    [!amountMinor, 'Tutarı kontrol edin.'],
    [!currency, 'Döviz seçin.'],
    [reference.length > LONGEST_TEXT, 'Referans en fazla 180 karakter olabilir.'],
  );

/** The customer opened it: it brings money and is no debt. */
function isForExport(text: string): boolean {
  const folded = foldText(text);
  // A text that names both, such as "İthalat ve İhracat Akreditifleri", says nothing about a
  // single letter and doesn't count as export.
  return /ihracat|export/.test(folded) && !/ithalat|import/.test(folded);
}

/** "İhracat" or "Export L/C" as all that a cell says, whatever its column is called. */
const EXPORT_CELL = /^(?:ihracat|export)(?: (?:akreditifi?|lc|l c))?$/;

/**
 * The word bounds keep "lc" from being found inside a longer word such as "welcome".
 */
const LETTER = /akreditif|\bl ?c\b|letter of credit|ithalat|ihracat|import|export/;

/**
 * The order matters: the beneficiary has to stay second, as `beneficiaries` compares the party at
 * index 1 with the owner.
 */
const PARTIES = [
  /^(amir|basvuran|applicant)( (adi|unvani?|firma))?$/,
  /^(lehdar|lehtar|beneficiary)( (adi|unvani?|firma))?$/,
];

/** Whether a row's letter was opened for the list's owner: he is a party of all of them. */
function beneficiaries(rows: readonly Row[], header: number): (row: Row) => boolean {
  const columns = PARTIES.map((wanted) =>
    (rows[header] ?? []).findIndex((heading) => wanted.test(normalizeImportText(heading))),
  );
  const partiesOf = (row: Row) => columns.map((column) => normalizeImportText(row[column]));
  // Without both columns there is no owner, and no row counts as export on this ground. Rows that
  // lack a party are left out of the search. Of the pairs (Ada, Ova) and (Ova, Eda), Ova stands in
  // both: the first letter was opened for him and is an export, the second he opened himself.
  const owner = columns.includes(-1)
    ? null
    : partyInAll(
        rows
          .slice(header + 1)
          .map(partiesOf)
          .filter((parties) => parties.every(Boolean)),
      );
  return (row) => owner !== null && partiesOf(row)[1] === owner;
}

/** Paid when the documents come: by the letter's last day. */
const AT_SIGHT = /goruldug|ibraz|sight/;

const exportWarning = (left: readonly string[]): string[] =>
  left.length
    ? [
        `${left.length} ihracat akreditifi yüklenmedi: ${left.join(', ')}. Bunları müşteriniz açtırır; para getirir, borç değildir. Beklenen tutarı tahsilat olarak girin.`,
      ]
    : [];

/** The defaults stand in for empty cells only, never for what couldn't be read. */
export function extractLcLines(
  sheet: SheetData,
  mapping: Mapping,
  defaults: Pick<ProductLine, 'bankId' | 'currency'>,
  findBank: BankFinder,
) {
  const most = LC_IMPORT_MAX_LINES.value;
  const lines: ProductLine[] = [];
  const exports: string[] = [];
  const settled: string[] = [];
  // Kept for `withoutAmended`, which gets the list's own totals along with the lines.
  const totals: number[] = [];
  let totalsSkipped = 0;
  // Comes before the check for distinct columns, so a mapping without due or amount gives an empty
  // result and not an error.
  if (!isReadable(mapping)) return { lines, totalsSkipped, warnings: [] };
  assertDistinctColumns(mapping, 'Her alan için farklı bir sütun seçin.');
  // Where no column tells, the sheet may be named for them, or a line above its headings.
  const title = titlesOf(sheet, mapping.header).join(' ');
  const stated = statedCurrency(sheet, mapping);
  const heading = sheet.rows[mapping.header ?? -1]?.[mapping.amount ?? -1];
  // Looked up apart from the mapping, whose due column may be the one for payment. It is -1 where
  // no heading fits.
  const expiry = sheet.rows[mapping.header ?? -1]?.findIndex((cell) => isLabel(cell, EXPIRY_LABELS)) ?? -1;
  const { isSettled, isSection, unclear } = settledRows(sheet.rows, mapping.header, mapping.amount);
  const paid = paidPart(sheet.rows[mapping.header ?? -1], mapping.amount);
  const paidBefore = alreadyPaid(sheet.rows[mapping.header ?? -1], mapping.amount);
  const isWhole = statesWhole(sheet.rows[mapping.header ?? -1], mapping.amount);
  const otherThan = otherProducts(sheet.rows, mapping.header ?? -1, LETTER);
  const others: string[] = [];
  const isTotal = totalWatcher();
  const isOpenedFor = beneficiaries(sheet.rows, mapping.header ?? -1);
  const inWholeLira = unitReader(sheet.rows);
  /** What a row alone says of those below it. */
  let above: { bank?: string; currency?: string } = {};
  for (const { place, row, cell } of bodyRows(sheet, mapping)) {
    // The first two filled cells of the row; `another` is undefined where there is just one.
    const [only = '', another] = row.flatMap((one) => cellText(one) || []);
    const ofSection = currencyOfSection(row);
    // A known bank's name counts as a heading only when it stands alone in its row; beside other
    // cells it is part of a line. Each kind replaces only itself: after "Ova" and "USD", a row
    // "EUR" changes the currency and leaves the bank. Both last until the next such row.
    if (ofSection || (!another && findBank(only))) {
      above = ofSection ? { ...above, currency: ofSection } : { ...above, bank: only };
      continue;
    }
    // Both cells must be labels, as on a page that repeats its headings.
    const isHeader =
      isLabel(cell('due'), LC_HEADER_LABELS.due) && isLabel(cell('amount'), LC_HEADER_LABELS.amount);
    if (isHeader || isEmptyRow(row) || isSection(row)) continue;
    const atSight = AT_SIGHT.test(foldText(cellText(cell('due'))));
    // "Görüldüğünde" in the due cell is no date, so the letter's last day stands in. If that gives
    // none either, the line keeps the cell's text and is reported as having an invalid due date.
    const due = parseImportDate(atSight ? row[expiry] : cell('due'));
    const bank = cellText(cell('bank')) || (above.bank ?? '');
    // A total's label may stand in any cell, but a row with a due date isn't skipped for it.
    if (
      (!due && row.some(isTotalLabel)) ||
      isTotal(namesDocument(cell('reference')) ? [] : row, parseImportMoney(cell('amount')))
    ) {
      totalsSkipped++;
      // The total is converted with the currency of the first line read, or none if no line
      // precedes it. An unreadable amount counts as 0.
      totals.push(inWholeLira(parseImportMoney(cell('amount')), lines[0]?.currency ?? '') ?? 0);
      continue;
    }
    if (otherThan(row)) {
      others.push(otherThan(row));
      continue;
    }
    const reference = cellText(cell('reference'));
    // The title is asked only where the direction cell is empty, so "İthalat" in a row outweighs a
    // sheet named for exports. The other two signs hold whatever that cell says.
    const isExport =
      isOpenedFor(row) ||
      isForExport(cellText(cell('direction')) || title) ||
      row.some((one) => EXPORT_CELL.test(foldText(cellText(one))));
    // An export letter that is also settled is named once, among the exports. Without a reference
    // its row number stands for it.
    if (isExport || isSettled(row)) {
      (isExport ? exports : settled).push(reference || `${place.sourceRow}. satır`);
      continue;
    }
    // The fallback goes from near to far: the section above, then what the sheet states, then the
    // user's choice.
    const currency = currencyOfLine(
      cell('currency'),
      cell('amount'),
      above.currency ?? stated ?? defaults.currency,
    );
    const line = {
      ...place,
      bank,
      bankId: bank ? findBank(bank) : defaults.bankId,
      due: due || cellText(cell('due')),
      amountMinor: isLiraFor(currency, heading)
        ? null
        : inWholeLira(leftOf(parseImportMoney(cell('amount')), paid(row)), currency),
      amount: cellText(cell('amount')),
      paidMinor: inWholeLira(paidBefore(row), currency) ?? 0,
      isWhole,
      currency,
      vendor: '',
      reference,
    };
    // A line with problems is kept, so that they can be shown and put right.
    lines.push({ ...line, problems: lcProblems(line) });
    assertLineCount(lines, most, `Bir yüklemede en fazla ${most} akreditif satırı olabilir.`);
  }
  // Has to wait for the last row, as it needs all lines and totals. The warnings about sums below
  // use its lines and not the ones first read, so what it took out isn't counted.
  const newest = withoutAmended(sheet.rows, mapping.header ?? -1, lines, totals);
  return {
    lines: newest.lines,
    totalsSkipped,
    warnings: [
      ...newest.warnings,
      ...exportWarning(exports),
      ...settledWarning(settled),
      ...otherProductsWarning(others),
      ...unclearWarning(unclear),
      ...sumWarnings(newest.lines),
      ...usedWarning(sheet.rows, mapping.header, mapping.amount),
      ...ownTotalWarnings(sheet.rows, mapping.header ?? -1, [mapping.amount ?? -1], newest.lines),
    ],
  };
}
