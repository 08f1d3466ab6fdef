// Monthly lists may give each VAT rate a column for what was sold and one for what was bought.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION, layoutOf } from '../headings/layout.ts';

const SIDES = [
  { named: /^(?:satis|gelir|hasilat|hesaplanan)/, goods: 'Satış', other: 'Gelir' },
  { named: /^(?:alis|alim|gider|masraf|indirilecek)/, goods: 'Alış', other: 'Gider' },
] as const;
/** "Gelir türü" says more than a side. */
const OF_AMOUNT = /matrah|kdv|tutar|toplam/;
const OF_GOODS = /^(?:satis|alis|alim)/;
const wordsOf = (heading: Cell): string[] => cellText(heading).split(/\s+/);
const isSide = (word: string) => SIDES.some(({ named }) => named.test(normalizeImportText(word)));

/** Gives each side of a row a row of its own, whose rates then stand as in a list of that side alone. */
export function withRateSidesStacked(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const isOfSide = (row: Row) =>
    rateColumns(row).some(({ column, what }) => what === 'base' && wordsOf(row[column]).some(isSide));
  const headerRow = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex(isOfSide);
  const headings = rows[headerRow] ?? [];
  if (headerRow < 0 || layoutOf(headings, headerRow).mapping.kind !== undefined) return sheet;
  const sideOf = headings.map((heading) =>
    OF_AMOUNT.test(normalizeImportText(heading))
      ? SIDES.find(({ named }) => wordsOf(heading).some((word) => named.test(normalizeImportText(word))))
      : undefined,
  );
  const sides = SIDES.filter((side) => sideOf.includes(side));
  const isOfGoods = headings.some((heading) =>
    wordsOf(heading).some((word) => OF_GOODS.test(normalizeImportText(word))),
  );
  const plain = headings.map((heading, column) =>
    sideOf[column]
      ? wordsOf(heading)
          .filter((word) => !isSide(word))
          .join(' ')
      : cellText(heading),
  );
  // Both sides' columns of one heading stand in the place of the first.
  const places = plain.map((heading, column) => (sideOf[column] ? plain.indexOf(heading) : column));
  const isWithheld = headings.map((heading) => /tevkif|stopaj/.test(normalizeImportText(heading)));
  const rowOf = (row: Row, side: (typeof SIDES)[number], isFirst: boolean): Row => {
    const cells = headings.map(
      (_, column): Cell => (sideOf[column] || (isWithheld[column] && !isFirst) ? null : row[column]),
    );
    for (const [column, place] of places.entries()) if (sideOf[column] === side) cells[place] = row[column];
    return [...cells, isOfGoods ? side.goods : side.other];
  };
  const holds = (row: Row, side: (typeof SIDES)[number]) =>
    sides.length < 2 ||
    row.some((cell, column) => sideOf[column] === side && readNumber(cell).value?.isZero() === false);
  return {
    ...sheet,
    rows: [
      ...rows.slice(0, headerRow),
      [
        ...plain.map((heading, column) => (places[column] === column ? heading : null)),
        BOOK_IMPORT_COLUMN_LABELS.kind,
      ],
      ...rows
        .slice(headerRow + 1)
        .flatMap((row) =>
          sides.filter((side) => holds(row, side)).map((side, at) => rowOf(row, side, at === 0)),
        ),
    ],
  };
}
