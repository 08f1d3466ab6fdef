// "Ad" and "Soyad" are one name: two workers, patients or members may be called Ayşe, and have paid or earned as much.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION } from './layout.ts';

/** "Hasta Adı" and "Hasta Soyadı", too. */
const FIRST = /^(.*?)(?:adi?|isim|ismi)$/;
const LAST = /^(.*?)soy ?(?:adi?|isim|ismi)$/;

export function withFullNames(sheet: SheetData): SheetData {
  const { rows } = sheet;
  for (const [headerRow, headings] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const texts = Array.from(headings, normalizeImportText);
    const last = texts.findIndex((text) => LAST.test(text));
    const [, whose] = LAST.exec(texts[last] ?? '') ?? [];
    const first = texts.findIndex((text) => !LAST.test(text) && FIRST.exec(text)?.[1] === whose);
    if (last < 0 || first < 0) continue;
    const name = `${cellText(headings[first]).replace(/\S+$/, '')}Adı Soyadı`;
    return {
      ...sheet,
      rows: rows.map((row, at) => {
        if (at < headerRow || !cellText(row[last])) return row;
        const full = at === headerRow ? name : `${cellText(row[first])} ${cellText(row[last])}`.trim();
        return Array.from(row).with(first, full).with(last, null);
      }),
    };
  }
  return sheet;
}
