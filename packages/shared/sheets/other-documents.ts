import { normalizeImportText } from './list-cells.ts';
import { cellText, type Row } from './sheet.ts';

const NUMBER = /. (no|numara|numarasi|kod|kodu)$/;
/** Papers that stand for invoices; and whoever or whatever stands beside a document has a number, too. */
const OF_OTHERS =
  /\b(fatura|belge|evrak|fis|makbuz|seri|pusula|smm|z|rapor|adisyon|bilet|referans|ref|musteri|cari|alici|satici|tedarikci|firma|vergi|vkn|tckn|tc|kimlik|telefon|tel|iban|hesap|hes|sube|kasa|terminal|posta|sira|satir|islem|kayit|doviz|para|masraf|plasiyer|personel|urun|stok|hizmet)\b/;
const COMPARED_ROWS = 200;

/**
 * The heading of the numbers by which a list without invoices' numbers tells its rows apart: those of orders, cheques or
 * customs declarations, for instance.
 */
export function otherDocuments(
  rows: readonly Row[],
  headerRow: number,
  used: readonly (number | null | undefined)[],
): string | undefined {
  const below = rows.slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS);
  return (rows[headerRow] ?? []).map(cellText).find((heading, column) => {
    const name = normalizeImportText(heading);
    if (used.includes(column) || !NUMBER.test(name) || OF_OTHERS.test(name)) return false;
    const numbers = below.flatMap((row) => cellText(row[column]) || []);
    return (
      numbers.length > 1 &&
      new Set(numbers).size === numbers.length &&
      numbers.every((number) => /\d/.test(number))
    );
  });
}
