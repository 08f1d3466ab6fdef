// A page with both sides beside each other may head what was received and what was spent by their side alone, and the
// amounts behind them both by "Tutar".
import { normalizeImportText, readNumber } from '../../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { QUANTITY } from './headings.ts';
import { BOOK_IMPORT_DETECTION } from './layout.ts';
import { holdsAmounts } from './wide-columns.ts';

const SIDE =
  /^(?:(gelir|hasilat|satis|tahsilat|giris|giren|toplanan)|gider|masraf|harcama|odeme|cikis|cikan|harcanan|(alis|alim))(?:ler|lar)?i?n?(?: (turu|cinsi|nevi|adi|kalemi|konusu|aciklamasi|detayi))?$/;

/** Names each amount by the texts beside it: two columns of amounts with one name, beside texts of a side each. */
export function withPairedSides(sheet: SheetData): SheetData {
  const { rows } = sheet;
  for (const [at, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const headings = Array.from(row, normalizeImportText);
    const below = rows.slice(at + 1);
    const sides = headings.flatMap((heading, column) => {
      const side = SIDE.exec(heading);
      const isText = below.some((one) => cellText(one[column]) && !readNumber(one[column] ?? null).value);
      const name = side?.[1] ? 'Gelir' : side?.[2] ? 'Alış' : 'Gider';
      return side && isText ? [{ column, isReceived: Boolean(side[1]), name }] : [];
    });
    const [first, second, third] = sides;
    if (!first || !second || third || first.isReceived === second.isReceived) continue;
    const step = [1, -1].find((one) => {
      const [own = '', other] = [first, second].map(({ column }) => headings[column + one]);
      // "Satış;Adet;Alış;Adet" counts goods.
      return (
        own &&
        own === other &&
        !QUANTITY.test(own) &&
        sides.every(({ column }) => holdsAmounts(below, column + one))
      );
    });
    if (!step) continue;
    // Each side may have its own days, too.
    const days = headings.flatMap((heading, column) => (heading === 'tarih' ? [column] : []));
    const named = sides.reduce<Row>((kept, { column, isReceived, name }, place) => {
      const side = isReceived ? 'Gelir' : 'Gider';
      const texts = kept.with(column, `${side} Açıklaması`).with(column + step, name);
      return days.length === 2 ? texts.with(days[place] ?? -1, `${side} Tarihi`) : texts;
    }, row);
    return { ...sheet, rows: rows.with(at, named) };
  }
  return sheet;
}
