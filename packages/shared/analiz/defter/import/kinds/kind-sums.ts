// Gives a sheet the amounts that its columns of kinds come to.

import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { statedUnit } from '../../../../sheets/stated-unit.ts';
import { COST_NAMED } from '../headings/cells.ts';
import {
  AMOUNT_WITH_VAT,
  BOOK_IMPORT_DETECTION,
  datedHeadingsOf,
  detectBookImportLayout,
  holdsVat,
  layoutOf,
  matchColumn,
} from '../headings/layout.ts';
import { isIncome, isPlain, type KindColumn, numberIn, SUMS, sumIn, withColumns } from './kind-column.ts';
import { kindColumns } from './kind-columns.ts';
import { arePrices, holdsAmounts, holdsWholeMeasures } from './measures.ts';
import { isWithVatInAll, nounOf } from './vat-remarks.ts';
import { NAMED_COST, OPENING, PAID_OR_SOLD, PAYS_FOR_IT, RESULT, ROW_TOTAL, TURNOVER } from './words.ts';

const WHOLE_SIDE = /^toplam (?:gelir|gider|masraf)(?:ler|lar)?$/;

/** "Net" proves that "Giderler" is all that was spent: beside "Yakıt" it becomes what the others leave of it. */
export function withRestOfWhole(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => layoutOf(row, at).mapping.date !== undefined);
  const results = Array.from(rows[headerRow] ?? [], normalizeImportText).flatMap((heading, column) =>
    RESULT.test(heading) ? [column] : [],
  );
  if (!results.length) return sheet;
  const below = rows.slice(headerRow + 1);
  const sumOf = (row: Row, some: readonly KindColumn[]) => sumIn(row, some) ?? ZERO;
  const columns = kindColumns(rows, headerRow);
  const sides = [columns.filter(isIncome), columns.filter((one) => !isIncome(one))].map((all) => {
    const [whole, another] = all.filter(
      (one) => isPlain(one) || WHOLE_SIDE.test(normalizeImportText(one.heading)),
    );
    const parts = all.filter((one) => one !== whole);
    const isWhole =
      whole &&
      !another &&
      parts.length > 0 &&
      below.every((row) => sumOf(row, parts).lte(sumOf(row, [whole])));
    return [{ counted: all, parts: [] }, ...(isWhole ? [{ counted: [whole], parts }] : [])];
  });
  const [earned = [], spent = []] = sides;
  const proven = earned
    .flatMap((received) => spent.map((paid) => [received, paid] as const))
    .find(([received, paid]) =>
      results.some((result) =>
        below.every((row) =>
          sumOf(row, received.counted)
            .minus(sumOf(row, paid.counted))
            .eq(numberIn(row[result]) ?? ZERO),
        ),
      ),
    );
  const wholes = (proven ?? []).flatMap(({ counted: [whole], parts }) =>
    whole && parts.length ? [{ whole, parts }] : [],
  );
  const cellOf = (row: Row, at: number, { whole, parts }: (typeof wholes)[number]): Cell => {
    if (at > headerRow) return sumOf(row, [whole]).minus(sumOf(row, parts)).toNumber();
    return isIncome(whole) ? 'Diğer gelirler' : 'Diğer giderler';
  };
  const changed = (row: Row, at: number): Row =>
    at < headerRow || !row.some(cellText)
      ? row
      : wholes.reduce<Row>((kept, one) => kept.with(one.whole.column, cellOf(row, at, one)), row);
  return wholes.length ? { ...sheet, rows: rows.map(changed) } : sheet;
}

const WEIGHED = /^(?:brut|dara|net)(?: (?:tarti|agirlik))?$/;

/** Beside a lorry's empty weight "Brüt" and "Net" are weights, too, and no amounts. */
export function withWeightsNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  if (!texts.some((text) => /^dara\b/.test(text))) return sheet;
  const named = headings.map((heading, column) =>
    WEIGHED.test(texts[column] ?? '') ? `${cellText(heading)} kg` : heading,
  );
  return { ...sheet, rows: rows.with(headerRow, named) };
}

/** "Tur" over large amounts is what tours brought, not a type of entry. */
export function withToursNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1);
  const column = headings.findIndex((heading) => normalizeImportText(heading) === 'tur');
  return column >= 0 && holdsAmounts(below, column) && arePrices(below, column)
    ? { ...sheet, rows: rows.with(headerRow, headings.with(column, 'Turlar')) }
    : sheet;
}

const SIZE = /(\d)\s+(?=(?:kg|gr|lt|litre|metre)\b)/iu;
const LEAST_SOLD = 500;

/** "12 kg" and "2 kg" over large amounts are what such bottles brought, and no weights. */
export function withSizesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1);
  const sized = headings.flatMap((heading, column) =>
    SIZE.test(cellText(heading)) && holdsAmounts(below, column) ? [column] : [],
  );
  const isSold = below.some(
    (row) =>
      !row.some(namesTotal) &&
      sumIn(
        row,
        sized.map((column) => ({ column })),
      )?.gte(LEAST_SOLD),
  );
  // Beside all that was sold they tell how many there were, unless they come to it.
  const isTotalled = headings.some((heading) =>
    [TURNOVER, ROW_TOTAL].some((one) => one.test(normalizeImportText(heading))),
  );
  if (!isSold || isTotalled) return sheet;
  const named = headings.map((heading, column) =>
    sized.includes(column) ? cellText(heading).replace(SIZE, '$1') : heading,
  );
  return { ...sheet, rows: rows.with(headerRow, named) };
}

/** Adds what a row comes to where a list has its amounts by kinds only. */
export function withKindSums(sheet: SheetData): SheetData {
  const { rows } = sheet;
  for (const [headerRow, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const { mapping } = layoutOf(row, headerRow);
    if (mapping.date === undefined) continue;
    const columns = kindColumns(rows, headerRow);
    // "Gelir" and "Gider" beside "Satış" and "Alış" are two kinds of four.
    const isOneOfMany = columns.length > 2 && columns.some(({ column }) => column === mapping.amount);
    if (!columns.length || (mapping.amount !== undefined && !isOneOfMany)) return sheet;
    const sumOf = (own: readonly KindColumn[]) => (of: Row) => sumIn(of, own)?.toNumber();
    return withColumns(
      sheet,
      headerRow,
      columns.some(({ kind }) => kind)
        ? [
            { heading: SUMS.received, cellOf: sumOf(columns.filter(isIncome)) },
            { heading: SUMS.spent, cellOf: sumOf(columns.filter((one) => !isIncome(one))) },
          ]
        : [
            { heading: 'Tutar', cellOf: sumOf(columns) },
            // Each entry is described by its column; a day and an amount alone are no headings.
            ...(mapping.description === undefined
              ? [{ heading: 'Açıklama', cellOf: (): Cell => undefined }]
              : []),
          ],
    );
  }
  return sheet;
}

/** Names what clients paid where what was spent on them stands beside it. */
export function withFeesNamed(sheet: SheetData): SheetData {
  const { headerRow = -1, mapping = {} } = detectBookImportLayout(sheet.rows) ?? {};
  const { amount, kind, expenseAmount } = mapping;
  const headings = sheet.rows[headerRow] ?? [];
  const isOfClients = headings.some((heading) => PAYS_FOR_IT.test(normalizeImportText(heading)));
  if (amount === undefined || kind !== undefined || expenseAmount !== undefined || !isOfClients) return sheet;
  const costs = kindColumns(sheet.rows, headerRow).filter(({ column }) => column !== amount);
  return costs.some(({ heading }) => NAMED_COST.test(normalizeImportText(heading))) && !costs.some(isIncome)
    ? { ...sheet, rows: sheet.rows.with(headerRow, headings.with(amount, 'Ücret geliri')) }
    : sheet;
}

const WHOLE = /^(?:(?:genel |gunluk )?toplam|fatura)(?: tutari?)?$/;

const COUNTED =
  /\b(?:no|numara\w*|sira|ade[td]\w*|sayi\w*|saat\w*|gunu?|km|tel\w*|vkn|tckn|tc|yil|kg|miktar\w*|bakiye|kalan|borc)\b/;

/** Beside them the one other column may be what was owed, or its tax. */
const SETTLED = /\b(?:oden\w*|odeme|alinan|tahsil\w*|stopaj\w*|kesinti\w*|alacak|borc)\b/;

/** Names what a row comes to where nothing else is its amount, or adds it where a list tells how it was paid alone. */
export function withPaymentsSummed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const { amount, expenseAmount, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  if ([amount, expenseAmount, vat, vatRate].some((column) => column !== undefined)) return sheet;
  if (headings.some((heading) => cellText(heading).includes('%'))) return sheet;
  const columnsOf = (pattern: RegExp) =>
    headings.flatMap((heading, column) =>
      pattern.test(normalizeImportText(heading)) && holdsAmounts(rows.slice(headerRow + 1), column)
        ? [{ column }]
        : [],
    );
  const paid = columnsOf(PAID_OR_SOLD);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal) && sumIn(row, paid));
  // A terminal's number is the same whatever was paid with kuruş, and no row's payments come to it.
  const isNoSum = (column: number) =>
    paid.length > 1 &&
    new Set(below.map((row) => String(numberIn(row[column])))).size === 1 &&
    below.some((row) => !sumIn(row, paid)?.isInteger()) &&
    below.every((row) => {
      const number = numberIn(row[column]) ?? ZERO;
      return number.isInteger() && !number.eq(sumIn(row, paid) ?? ZERO);
    });
  const [only, another] = columnsOf(/./).filter(({ column }) => {
    const text = normalizeImportText(headings[column]);
    return (
      !isNoSum(column) &&
      !holdsWholeMeasures(rows.slice(headerRow + 1), column, text) &&
      !COUNTED.test(text) &&
      // What one piece costs.
      !/\b(?:birim|liste) fiyat/.test(text) &&
      !PAID_OR_SOLD.test(text) &&
      !/^kasadan /.test(text) &&
      !COST_NAMED.test(text)
    );
  });
  // A café's freight is less than what its customers paid; of a job somebody may have paid an old debt as well.
  const priced = rows.slice(headerRow + 1).flatMap((row) => {
    const [all, price] = [sumIn(row, paid), readNumber(row[only?.column ?? -1]).value];
    return all && price ? [all.gt(price)] : [];
  });
  const isLess = paid.length > 1 && priced.filter(Boolean).length * 2 > priced.length;
  const isOnly = !another && !isLess && !columnsOf(SETTLED).length;
  const [named] = columnsOf(/./).filter(({ column }) => {
    const noun = nounOf(headings[column]);
    return WHOLE.test(noun) || (holdsVat(headings[column]) && matchColumn(noun, true) === 'amount');
  });
  const whole = named ?? (isOnly ? only : undefined);
  if (whole) {
    // "Tutar (Bin TL)": a heading of its own goes on saying it.
    const unit = statedUnit([[headings[whole.column]]]);
    const name = isWithVatInAll(headings, rows.slice(headerRow + 1), whole.column)
      ? AMOUNT_WITH_VAT
      : 'Tutar';
    // What a till opened with is in its evening's total, and was earned before.
    const [opened] = columnsOf(OPENING);
    const others = columnsOf(/./).filter(
      ({ column }) => column !== whole.column && !COUNTED.test(normalizeImportText(headings[column])),
    );
    const isCarried = rows
      .slice(headerRow + 1)
      .every((row) => (sumIn(row, others) ?? ZERO).eq(numberIn(row[whole.column]) ?? ZERO));
    if (opened && others.length > 1 && isCarried) {
      const earned = others.filter(({ column }) => column !== opened.column);
      return withColumns(
        { ...sheet, rows: rows.with(headerRow, headings.with(whole.column, 'Devreden')) },
        headerRow,
        [{ heading: name, cellOf: (row) => sumIn(row, earned)?.toNumber() }],
      );
    }
    const told = headings.with(whole.column, name).concat(unit ? `${unit} TL` : []);
    return { ...sheet, rows: rows.with(headerRow, told) };
  }
  return paid.length < 2
    ? sheet
    : withColumns(sheet, headerRow, [{ heading: 'Tutar', cellOf: (row) => sumIn(row, paid)?.toNumber() }]);
}
