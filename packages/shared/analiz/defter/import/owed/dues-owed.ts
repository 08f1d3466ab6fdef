// "Daire; Borç; Ödenen; Kalan": what each flat, member or tenant owes, and what of it came.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { BOOK_IMPORT_DETECTION } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { COUNTED } from '../vat/own-vats.ts';

/** What a flat was asked for and may still owe a part of. */
export const OWED_DUES = 'Kalan borç';

/** Whose dues a row tells. */
export const MEMBER_NAMED =
  /^(?:daire|bagimsiz bolum|(?:kat )?malik|sakin|uye|ad soyad|adi soyadi)(?:i|si|ler)?(?: (?:no|numarasi|adi|ad soyad))?$/;
const PAID =
  /^(?:odenen|odeme|odedigi|yatan|yatirilan|tahsilat|tahsil edilen|alacak)(?: (?:tutar|aidat|para|miktar)i?)?$/;
const LEFT =
  /^(?:kalan|bakiye|guncel borc|borc bakiyesi)(?:i|si)?(?: (?:borc|tutar|aidat|bakiye)(?:u|i|si)?)?$/;
const OWED = /\b(?:borc|tahakkuk|aidat|kira(?!ci)|devir|devreden|gecikme|faiz|yakit|demirbas)/;
const TENANT = /^kiraci/;

/** Names the money that came as dues, where it makes what each member owed with what is left of that. */
export function withDuesOwed(sheet: SheetData, livesOfDues = false): SheetData {
  const { rows } = sheet;
  const textsOf = (row: Row) => Array.from(row, normalizeImportText);
  const wanted = [livesOfDues ? MEMBER_NAMED : TENANT, PAID];
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => wanted.every((name) => textsOf(row).some((text) => name.test(text))));
  const headings = rows[headerRow];
  if (!headings) return sheet;
  const texts = textsOf(headings);
  const paid = texts.findIndex((text) => PAID.test(text));
  const left = texts.findIndex((text) => LEFT.test(text));
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const amounts = texts.flatMap((text, column) =>
    column !== paid &&
    column !== left &&
    !MEMBER_NAMED.test(text) &&
    !COUNTED.test(text) &&
    holdsAmounts(below, column)
      ? [column]
      : [],
  );
  const owed = amounts.filter((column) => OWED.test(texts[column] ?? ''));
  const sumIn = (row: Row, columns: readonly number[]): Decimal =>
    columns.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO);
  const isMade = (columns: readonly number[]) =>
    columns.length > 0 &&
    below.every((row) =>
      left < 0
        ? numberIn(row, paid).lte(sumIn(row, columns))
        : numberIn(row, paid).plus(numberIn(row, left)).eq(sumIn(row, columns)),
    );
  // Beside its parts "Toplam borç" may be all that is owed.
  const asAny = left >= 0 && owed.length > 0 ? amounts : [];
  const whole = [...[...owed, ...asAny].map((column) => [column]), owed, asAny].find(isMade);
  const [asked = -1, another] = whole ?? [];
  if (!whole) return sheet;
  // A month's dues or rent may be called so already.
  if (
    another === undefined &&
    owed.length === 1 &&
    /^(?:aidat|kira)(?:i|si)?(?: (?:tutar|bedel)i)?$/.test(texts[asked] ?? '')
  )
    return left < 0 ? { ...sheet, rows: rows.with(headerRow, headings.with(paid, 'Tahsil edilen')) } : sheet;
  const name = livesOfDues ? 'Aidat' : 'Kira';
  const isWhole = another === undefined;
  // "Isınma" and "Su" are in it, too, where all that a flat is asked for makes it.
  const rest = amounts.filter((column) => column !== asked);
  const areParts = isWhole && below.every((row) => sumIn(row, rest).eq(numberIn(row, asked)));
  const parts = areParts ? rest : isWhole ? owed : whole;
  const named = headings.map((heading, column) => {
    if (column === (isWhole ? asked : paid)) return name;
    if (column === paid) return 'Tahsil edilen';
    return parts.includes(column) ? OWED_DUES : column === left ? 'Kalan' : heading;
  });
  return { ...sheet, rows: rows.with(headerRow, named) };
}
