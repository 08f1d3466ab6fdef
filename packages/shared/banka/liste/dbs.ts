/*
 * Turns the sheets of a workbook into lines of DBS invoices, with warnings about what was left out
 * or is in doubt. In a sheet, the first heading row that names enough columns gives the mapping,
 * and the rows below it run through a chain of checks for sections, empty rows, totals, other
 * products, settled lines and repeated headings. What passes becomes a line through `lineOf`,
 * which notes problems on the line instead of dropping it. Lines and findings are gathered across
 * all sheets, while the mapping, its readers and the bank carried down belong to one sheet.
 */
import { totalWatcher } from '../../sheets/list-total.ts';
import { type Cell, cellText, isEmptyRow, type SheetData } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { type BankFinder, CHOOSE_BANK } from './bank-names.ts';
import { currencyOfLine, isTotalLabel, parseImportDate, parseImportMoney } from './cells.ts';
import { DBS_IMPORT_MAX_LINES } from './limits.ts';
import {
  AMOUNT_LABELS,
  amountColumn,
  assertLineCount,
  BANK_LABELS,
  bodyRows,
  CURRENCY_LABELS,
  DUE_LABELS,
  headRows,
  isLabel,
  isLiraFor,
  labels,
  type Mapping,
  mappingOf,
  ownTotalWarnings,
  partsColumn,
  statedCurrency,
  unitReader,
} from './mapping.ts';
import { besideAmounts } from './plan-parts.ts';
import { besideWarning, otherProducts, otherProductsWarning, sumWarnings } from './product-doubts.ts';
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

/**
 * The keys are the field names that `cell(...)` and the mapping use below, so renaming one means
 * changing its readers too.
 */
const DBS_HEADER_LABELS = {
  bank: BANK_LABELS,
  vendor: labels(
    'firma, firma adi, firma unvani, ana firma, ana firma adi, satici, satici adi, satici unvani, satici firma, tedarikci, tedarikci adi, unvan',
  ),
  due: [...DUE_LABELS, 'fatura vadesi', 'fatura vade tarihi', 'fatura son odeme tarihi'],
  amount: [...AMOUNT_LABELS, 'fatura tutari', 'fatura bakiyesi', 'dbs tutari'],
  currency: CURRENCY_LABELS,
  reference: labels(
    'fatura no, fatura numarasi, fatura seri no, fatura seri sira no, belge no, evrak no, referans, referans no',
  ),
};

const DBS = /\bdbs\b|dogrudan borclandirma/;

/** A bank's own list names it above the table, if at all: else the user says whose list it is. */
function bankOfSheet({ name, rows }: SheetData, header: number, findBank: BankFinder): string {
  const titles = rows
    .slice(0, header)
    .flat()
    .map(cellText)
    .filter((title) => title && title.length <= LONGEST_TEXT);
  // A title that `findBank` knows wins over an earlier one it doesn't. With the headings in the
  // first row there are no titles, and the sheet's name is taken. A name that isn't known still
  // goes on the line, which then asks for a bank.
  return titles.find((title) => findBank(title)) ?? titles[0] ?? name;
}

function lineOf(
  { place, cell }: ReturnType<typeof bodyRows>[number],
  bank: string,
  amountHeading: Cell,
  isWhole: boolean,
  stated: string | null,
  findBank: BankFinder,
  inWholeLira: ReturnType<typeof unitReader>,
  leftOutMinor: number,
  paidMinor: number,
): ProductLine {
  const [vendor, reference] = [cellText(cell('vendor')), cellText(cell('reference'))];
  const due = parseImportDate(cell('due'));
  const bankId = findBank(bank);
  const currency = currencyOfLine(cell('currency'), cell('amount'), stated ?? '');
  // What is left out comes off before `inWholeLira`, while both figures are still in the unit of
  // the sheet. Taken off afterwards, it would be too small by the factor of that unit.
  const amountMinor = isLiraFor(currency, amountHeading)
    ? null
    : inWholeLira(leftOf(parseImportMoney(cell('amount')), leftOutMinor), currency);
  // `!amountMinor` catches an amount of zero as well as one that is null. A missing invoice number
  // is no problem, only one that is too long.
  const problems = problemsOf(
    [!bank || bank.length > LONGEST_TEXT, 'Banka adı eksik veya çok uzun.'],
    [!vendor || vendor.length > LONGEST_TEXT, 'Satıcı adı eksik veya çok uzun.'],
    [reference.length > LONGEST_TEXT, 'Fatura numarası en fazla 180 karakter olabilir.'],
    [!due, 'Vade tarihi okunamadı.'],
    [!amountMinor, 'Tutar sıfırdan büyük ve en fazla iki ondalıklı olmalı.'],
    [!currency, 'Para birimi okunamadı.'],
    [!bankId, CHOOSE_BANK],
  );
  return {
    ...place,
    bank,
    bankId,
    vendor,
    due,
    amountMinor,
    amount: cellText(cell('amount')),
    paidMinor: inWholeLira(paidMinor, currency) ?? 0,
    isWhole,
    currency,
    reference,
    problems,
  };
}

export function readDbsSheets(sheets: readonly SheetData[], findBank: BankFinder) {
  const most = DBS_IMPORT_MAX_LINES.value;
  const lines: ProductLine[] = [];
  const warnings: string[] = [];
  const settled: string[] = [];
  // A set, so that a state which several sheets share is named once.
  const states = new Set<string>();
  const others: string[] = [];
  const besideAmount: string[] = [];
  const totalled: string[] = [];
  const skipped = { emptySkipped: 0, totalsSkipped: 0 };
  for (const sheet of sheets) {
    const headed: Mapping | undefined = headRows(sheet.rows)
      .map(
        (headings, header): Mapping => ({
          ...mappingOf(headings, header, DBS_HEADER_LABELS),
          amount: amountColumn(sheet.rows, header, DBS_HEADER_LABELS.amount),
        }),
      )
      .find(({ currency, bank, reference: _, ...found }) => {
        // Currency, bank and reference are taken out because the sheet can do without their
        // columns; header, vendor, due and amount must all be 0 or more. The currency may be
        // stated elsewhere in the sheet. A missing bank column is accepted only if no heading has
        // "bank" in it, as the list is then taken for one bank's own.
        const headings = sheet.rows[found.header ?? -1] ?? [];
        const isNamed = currency !== -1 || statedCurrency(sheet, found);
        const ofOneBank = !headings.some((heading) => /bank/.test(foldText(cellText(heading))));
        return isNamed && (bank !== -1 || ofOneBank) && Object.values(found).every((column) => column >= 0);
      });
    const mapping: Mapping | undefined = headed && { ...headed, amount: partsColumn(sheet.rows, headed) };
    // Null means that the rows name their banks themselves. The check for repeated headings relies
    // on this too: it looks at the bank cell only where there is such a column.
    const own = mapping?.bank === -1 ? bankOfSheet(sheet, mapping.header ?? 0, findBank) : null;
    // A sheet of empty rows is passed over without a warning.
    if (!mapping && !sheet.rows.every(isEmptyRow))
      warnings.push(
        `${sheet.name}: Banka adı, firma adı, vade tarihi, tutar ve para birimi başlıkları bulunamadığı için sayfa okunmadı.`,
      );
    const stated = mapping ? statedCurrency(sheet, mapping) : null;
    const inWholeLira = unitReader(sheet.rows);
    const { isSettled, isSection, unclear } = settledRows(sheet.rows, mapping?.header, mapping?.amount);
    const paid = paidPart(sheet.rows[mapping?.header ?? -1], mapping?.amount);
    const paidBefore = alreadyPaid(sheet.rows[mapping?.header ?? -1], mapping?.amount);
    const isWhole = statesWhole(sheet.rows[mapping?.header ?? -1], mapping?.amount);
    const beside = besideAmounts(sheet.rows, mapping?.header ?? -1, mapping?.amount ?? -1);
    const otherThan = otherProducts(sheet.rows, mapping?.header ?? -1, DBS);
    const isTotal = totalWatcher();
    // Where amounts beside are assumed, they are named in a warning and 0 counts for them in the
    // call of `lineOf`. With 300 paid and 100 beside, it gets 300 - 0 = 300, else 300 - 100 = 200.
    if (beside.assumed.length) besideAmount.push(...beside.assumed);
    let bankAbove = '';
    for (const body of mapping ? bodyRows(sheet, mapping) : []) {
      const { row, cell } = body;
      // Has to come before `bankAbove` is set: a section's heading between two lines of a merged
      // cell would otherwise clear the bank.
      if (isSection(row)) continue;
      // A merged cell names the bank once for all of its lines.
      const bank = cellText(cell('bank')) || (cellText(cell('vendor')) && cellText(cell('due')) && bankAbove);
      // Also set when empty, so an empty row or one without vendor or due date ends the reach of a
      // merged cell. A later line without a bank doesn't inherit one from before the gap.
      bankAbove = bank;
      // The order decides where a row is counted. A row labelled as a total but with a due date
      // isn't skipped for its label. One whose reference names a document is given to `isTotal`
      // without its cells, though its amount is still passed on.
      if (isEmptyRow(row)) skipped.emptySkipped++;
      else if (
        (isTotalLabel(cellText(cell('bank')) || cell('vendor')) && !cellText(cell('due'))) ||
        isTotal(namesDocument(cell('reference')) ? [] : row, parseImportMoney(cell('amount')))
      )
        skipped.totalsSkipped++;
      else if (otherThan(row)) others.push(otherThan(row));
      else if (isSettled(row)) settled.push(`${cellText(cell('vendor'))} ${cellText(cell('amount'))}`);
      else if (
        !isLabel(cell('vendor'), DBS_HEADER_LABELS.vendor) ||
        (own === null && !isLabel(cell('bank'), BANK_LABELS))
      )
        lines.push(
          lineOf(
            body,
            own ?? bank,
            sheet.rows[mapping?.header ?? -1]?.[mapping?.amount ?? -1],
            isWhole,
            stated,
            findBank,
            inWholeLira,
            paid(row) - (beside.assumed.length ? 0 : beside.of(row)),
            paidBefore(row),
          ),
        );
      // `lines` holds those of earlier sheets too, so the limit is for the whole file.
      assertLineCount(lines, most, `Bir dosyada en fazla ${most} DBS satırı yüklenebilir.`);
    }
    for (const state of unclear) states.add(state);
    // The sheet's own totals are compared with its own lines only; those of other sheets would
    // spoil the sum.
    if (mapping)
      totalled.push(
        ...ownTotalWarnings(
          sheet.rows,
          mapping.header ?? -1,
          [mapping.amount ?? -1],
          lines.filter((line) => line.sheet === sheet.name),
        ),
      );
  }
  return {
    lines,
    warnings: [
      ...warnings,
      ...settledWarning(settled),
      ...otherProductsWarning(others),
      ...unclearWarning(states),
      ...sumWarnings(lines),
      ...besideWarning(besideAmount),
      ...totalled,
    ],
    ...skipped,
  };
}
