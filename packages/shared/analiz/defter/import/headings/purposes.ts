// "Ödeme", "Tahsilat" or "Fatura" may tell how or whether money moved, and just as well what for: their cells decide.
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rowState } from '../../../../sheets/row-state.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { SAYS_WHAT } from '../list/told-by-cells.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from './columns.ts';
import { BOOK_IMPORT_DETECTION, layoutOf } from './layout.ts';

/**
 * Matched against a whole normalized heading. The only capturing group holds the words for papers,
 * so `named[1]` is set for "fatura" or "fis" but undefined for "odeme" or "tahsilat"; another
 * group put before it would shift that index.
 */
const MAY_TELL =
  /^(?:(?:yapilan|aylik) )?(?:odeme(?:ler|si|niz|leriniz)?|odenen(?:ler)?|tahsilat|tahsil(?: edilen)?|alinan(?:lar)?)(?: (?:adi|turu|kalemi|konusu))?$|^(fatura|makbuz|fis|evrak)$/;

/** Ways to pay, states, papers and months, of which such a cell may be made as a whole. */
const NO_PURPOSE = new RegExp(
  `^(?:(?:nakit|pesin|elden|kasa(?:dan)?|banka(?:dan|si)?|\\w+bank|(?:kredi |banka |sirket )?kart\\w*|pos|havale|eft|fast|swift|virman|iban|hesap\\w*|cek|senet|(?<!kredi )taksit(?:li)?|veresiye|vadeli|acik|online|internet|mobil|otomatik|talimat|papara|paypal|ziraat|garanti|bbva|vakif|halk|yapi kredi|is|deniz|kuveyt|turk|ile|ve|veya|oden(?:di|medi|ecek|mis|memis)|alin(?:di|madi|acak)|edil(?:di|medi|ecek)|tahsil|bekl\\w+|tamam\\w*|kismi|kismen|tam|evet|hayir|var|yok|odeme\\w*|e|fatura\\w*|arsiv|fis\\w*|makbuz\\w*|dekont\\w*|belge\\w*|diger|no|[a-z]|\\d+|${FOLDED_MONTH_NAMES.join('|')})(?: |$))+$`,
);
/** "ABC 12" and "GIB2026000000012" are numbers of papers. */
const PAPERS_NUMBER = /^[a-z]{1,3}(?: ?\d+)+$/;

/**
 * A cell has to pass every test, as one hit on a number, a date, a known state or a way to pay
 * rules it out.
 */
function tellsPurpose(cell: Cell, isOfPapers: boolean): boolean {
  const text = normalizeImportText(cell);
  return (
    /[a-z]{2}/.test(text) &&
    !readNumber(cell).value &&
    !readDate(cell) &&
    ['unknown', null].includes(rowState(cell)) &&
    !NO_PURPOSE.test(text) &&
    !(isOfPapers && PAPERS_NUMBER.test(text))
  );
}

/** Names what says for what money came or went, where nothing else does. */
export function withPurposesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  for (const [headerRow, headings] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const texts = Array.from(headings, normalizeImportText);
    if (!texts.some((text) => MAY_TELL.test(text))) continue;
    const { description, expenseCategory, date, amount } = layoutOf(headings, headerRow).mapping;
    // A title such as "Ödemeler" above the table maps neither a date nor an amount, so the search
    // goes on to the next row.
    if (date === undefined && amount === undefined) continue;
    const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
    const purposeIn = (column: number, isOfPapers = false): boolean => {
      const cells = below.flatMap((row: Row) => (cellText(row[column]) ? [row[column] ?? null] : []));
      // More than half of the filled cells have to tell a purpose: 3 of 5 do (6 > 5), 2 of 4 don't
      // (4 > 4), and an empty column never does (0 > 0).
      return cells.filter((cell) => tellsPurpose(cell, isOfPapers)).length * 2 > cells.length;
    };
    const isTold =
      description !== undefined ||
      expenseCategory !== undefined ||
      texts.some((text, column) => SAYS_WHAT.test(text) && purposeIn(column));
    const [column, another] = texts.flatMap((text, at) => {
      const named = MAY_TELL.exec(text);
      return named && purposeIn(at, named[1] !== undefined) ? [at] : [];
    });
    // Two candidates leave the choice open, so the sheet comes back as it was. Otherwise `with`
    // copies the rows and the headings, and the given sheet stays unchanged.
    return isTold || column === undefined || another !== undefined
      ? sheet
      : {
          ...sheet,
          rows: rows.with(
            headerRow,
            Array.from(headings).with(column, BOOK_IMPORT_COLUMN_LABELS.description),
          ),
        };
  }
  return sheet;
}
