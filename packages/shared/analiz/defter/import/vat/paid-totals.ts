// Nobody pays a sum without its VAT, and a receipt's own total has it: beside its rate "Ödenen" and "Fiş Tutarı" hold it.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { datedHeadingsOf, layoutOf } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { CLIENT, OWES, PAYER } from '../kinds/words.ts';

const PAID =
  /^(?:(?:toplam|nakit|(?:kredi |banka )?kart(?:i|la)?|kart(?:i)? ile|nakit olarak) )?(?:odenen|odenecek|odedig\w+|odendi|odeme)(?: (?:toplam )?(?:tutar|para|miktar)i?| toplam)?$/;
const OF_RECEIPT = /^(?:fis|slip|adisyon)(?:in)? (?:genel )?(?:tutar|toplam|bedel)i?(?: tutari?)?$/;
/** What tells of the VAT otherwise. */
const TELLS_VAT = /\bkdv(?! (?:oran|%))|\b(?:matrah|haric|dahil|net|brut|vergisiz|stopaj|tevkifat)/;
/** Numbers that are no money beside what was paid, but for what one piece cost. */
const NO_AMOUNT =
  /\b(?:no|numara\w*|sira|kod\w*|vkn|tckn|barkod|ade[dt]\w*|miktar\w*|birim|fiyat\w*|litre|lt|kg|km)\b/;

/** Says so in the heading, where no other column holds money. Of a fee its payer may have withheld tax. */
export function withPaidTaxed(sheet: SheetData, countsPaid = false): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows.slice(headerRow + 1);
  const { mapping } = layoutOf(headings, headerRow);
  if (headerRow < 0 || mapping.vatRate === undefined || mapping.vat !== undefined) return sheet;
  const paid = texts.findIndex((text) => PAID.test(text) || OF_RECEIPT.test(text));
  const isOfFees = countsPaid && texts.some((text) => [CLIENT, OWES, PAYER].some((one) => one.test(text)));
  const { amount = paid, expenseAmount = paid, ...others } = mapping;
  const isBeside = texts.some(
    (text, column) =>
      column !== paid &&
      !Object.values(others).includes(column) &&
      !NO_AMOUNT.test(text) &&
      holdsAmounts(below, column),
  );
  return !holdsAmounts(below, paid) ||
    amount !== paid ||
    expenseAmount !== paid ||
    isBeside ||
    isOfFees ||
    texts.some((text) => TELLS_VAT.test(text))
    ? sheet
    : {
        ...sheet,
        rows: rows.with(headerRow, headings.with(paid, `${cellText(headings[paid])} (KDV dahil)`)),
      };
}
