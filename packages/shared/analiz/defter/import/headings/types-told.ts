// A column "Tür" tells whether a row was income or a cost, or what it was for.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { CATEGORY_SYNONYMS, kindNamed, synonymLookup } from './cells.ts';
import { datedHeadingsOf } from './layout.ts';

const TYPE = /^(?:(?:islem|kayit|hareket) )?turu?$/;
/** What tells income from costs in other words than a kind's own. */
const TELLS_SIDE = /\b(?:tahsil|tediye|odeme|giris|cikis|gelen|giden|borc|alacak|iade|satis|alis|mahsup|smm)/;
const RECEIVED = /^(?:gelir|hasilat|satis|tahsil|giris|gelen|alacak|verilen|kesilen)/;
const SPENT = /^(?:gider|masraf|harcama|alis|alim|odeme|tediye|cikis|giden|borc|alinan)/;
const PAPER = /\b(?:fatura|fis|makbuz|irsaliye|arsiv|dekont|mahsup|smm)/;

/**
 * "Tür" may tell the paper or the work ("Fatura", "Kesim") and not whether that was income or a cost. Nor does "Aidat" or "Kira"
 * beside "Yemek" and "Posta": they are what each row was for.
 */
export function withTypesUntold(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const [column = -1, another] = headings.flatMap((heading, at) =>
    TYPE.test(normalizeImportText(heading)) ? [at] : [],
  );
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const told = below.flatMap((row) => (cellText(row[column]) ? [toldBy(row[column] ?? null)] : []));
  const some = (is: (one: Told) => boolean) => told.some(is);
  const tellsSides =
    some(({ isPaper, tellsSide }) => isPaper && tellsSide) ||
    (some(({ isReceived }) => isReceived) && some(({ isSpent }) => isSpent)) ||
    !some(({ isRead }) => !isRead);
  return column < 0 || another !== undefined || !told.length || tellsSides
    ? sheet
    : {
        ...sheet,
        rows: rows.with(
          headerRow,
          headings.with(column, some(({ isKnown }) => isKnown) ? 'Kategori' : 'Tip'),
        ),
      };
}

type Told = ReturnType<typeof toldBy>;

function toldBy(cell: Cell) {
  const text = normalizeImportText(cell);
  const category = synonymLookup(CATEGORY_SYNONYMS, cell);
  const isCost = category !== null && category !== 'kira' && category !== 'diger';
  const tellsSide = TELLS_SIDE.test(text);
  const isRead = kindNamed(cell) !== null || tellsSide || isCost;
  return {
    isPaper: PAPER.test(text),
    tellsSide,
    isReceived: RECEIVED.test(text),
    isSpent: SPENT.test(text) || isCost,
    /** Its row would have a side by it. */
    isRead,
    isKnown: isRead || category !== null,
  };
}
