// A page with both sides beside each other may head what was received and what was spent by their side alone, and the
// amounts behind them both by "Tutar".
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_ENTRY_KIND_DEFS, type BookEntryKind } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from '../headings/columns.ts';
import { QUANTITY } from '../headings/headings.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';

const SIDE =
  /^(?:(gelir|hasilat|satis|tahsilat|giris|giren|toplanan)|gider|masraf|harcama|odeme|cikis|cikan|harcanan|(alis|alim))(?:ler|lar)?i?n?(?: (turu|cinsi|nevi|adi|kalemi|konusu|aciklamasi|detayi))?$/;

interface Pair {
  /** The row of headings, and the first one below them. */
  at: number;
  first: number;
  sides: readonly { column: number; isReceived: boolean; name: string }[];
  /** Where the amount of each text stands. */
  step: number;
}

/** Two columns of amounts with one name, beside texts of a side each. */
function pairIn(rows: readonly Row[]): Pair | null {
  for (const [at, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const headings = Array.from(row, normalizeImportText);
    // "Açıklama, Tutar" may stand again below "Gelirler" and "Giderler".
    const isHeadedTwice = rows[at + 1]?.some((cell) => /^tutar/.test(normalizeImportText(cell))) === true;
    const first = at + (isHeadedTwice ? 2 : 1);
    const below = rows.slice(first);
    const sides = headings.flatMap((heading, column) => {
      const side = SIDE.exec(heading);
      const isText = below.some((one) => cellText(one[column]) && !readNumber(one[column] ?? null).value);
      const name = side?.[1] ? 'Gelir' : side?.[2] ? 'Alış' : 'Gider';
      return side && isText ? [{ column, isReceived: Boolean(side[1]), name }] : [];
    });
    const [one, other, third] = sides;
    if (!one || !other || third || one.isReceived === other.isReceived) continue;
    const step = [1, -1].find((by) => {
      const [own = '', another = ''] = [one, other].map(({ column }) => headings[column + by]);
      // "Satış;Adet;Alış;Adet" counts goods.
      return (
        own === another &&
        !QUANTITY.test(own) &&
        sides.every(({ column }) => holdsAmounts(below, column + by))
      );
    });
    if (step) return { at, first, sides, step };
  }
  return null;
}

/** Names each amount by the texts beside it. */
export function withPairedSides(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { at = -1, first, sides = [], step = 0 } = pairIn(rows) ?? {};
  const row = rows[at] ?? [];
  const headings = Array.from(row, normalizeImportText);
  if (first !== at + 1 || !headings[(sides[0]?.column ?? 0) + step]) return sheet;
  // Each side may have its own days, too.
  const days = headings.flatMap((heading, column) => (heading === 'tarih' ? [column] : []));
  const named = sides.reduce<Row>((kept, { column, isReceived, name }, place) => {
    const side = isReceived ? 'Gelir' : 'Gider';
    const texts = kept.with(column, `${side} Açıklaması`).with(column + step, name);
    return days.length === 2 ? texts.with(days[place] ?? -1, `${side} Tarihi`) : texts;
  }, row);
  return { ...sheet, rows: rows.with(at, named) };
}

const TAKINGS = /^(?:(?:gunluk|toplam) )*(?:satis|ciro|hasilat|gelir)(?:lar|ler)?$/;
const OF_TEXT = /^(?:tutari?|bedeli?|ne kadar|miktari?)$/;
const TEXT = /^(?:aciklama|ne icin|nereye|cinsi)$/;

/** Beside a day's takings "Gider" may tell for what was paid, and "Tutar" how much: the amount is that of its text. */
export function withCostsNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const at = datedHeadingsOf(rows);
  const headings = Array.from(rows[at] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows
    .slice(at + 1)
    .filter((row) => row.some((cell) => readDate(cell)) && !row.some(namesTotal));
  const taken = texts.findIndex((text, column) => TAKINGS.test(text) && holdsAmounts(below, column));
  const amount = texts.findIndex((text, column) => column !== taken && OF_TEXT.test(text));
  if (at < 0 || taken < 0 || !holdsAmounts(below, amount)) return sheet;
  const isFilled = (row: Row) => readNumber(row[amount] ?? null).value?.isZero() === false;
  const isOfAmount = (column: number): boolean => {
    const isWord = (row: Row) => cellText(row[column]) !== '' && !readNumber(row[column] ?? null).value;
    const [side, received] = SIDE.exec(texts[column] ?? '') ?? [];
    const isOfText = below.every((row) => isWord(row) === isFilled(row));
    // An "Açıklama" in each row may be that of the takings as well.
    const isToldApart =
      matchColumn(texts[column] ?? '', true) !== 'counterparty' && isOfText && !below.every(isWord);
    const isBought = below.every((row) => !isFilled(row) || isOrdinaryCost(normalizeImportText(row[column])));
    const isSpent =
      below.some(isWord) &&
      (side === undefined ? TEXT.test(texts[column] ?? '') && isBought : received === undefined);
    return isSpent || isToldApart;
  };
  const others = texts.flatMap((text, column) =>
    text && ![taken, amount].includes(column) && !below.some((row) => readDate(row[column] ?? null))
      ? [column]
      : [],
  );
  // The nearest one first.
  const text = others
    .sort((one, other) => Math.abs(one - amount) - Math.abs(other - amount))
    .find(isOfAmount);
  return text === undefined
    ? sheet
    : { ...sheet, rows: rows.with(at, headings.with(text, 'Gider Açıklaması').with(amount, 'Gider')) };
}

const KINDS: Readonly<Record<string, BookEntryKind>> = { Gelir: 'gelir', Alış: 'emtia_alis', Gider: 'gider' };

/**
 * A statement that only its title dates has both sides below each other: a total or what was carried on may stand beside
 * an entry of the other side.
 */
export function withPairsStacked(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const pair = datedHeadingsOf(rows) < 0 ? pairIn(rows) : null;
  if (!pair) return sheet;
  const { at, first, sides, step } = pair;
  const isOther = (column: number) => !sides.some((side) => [0, step].includes(column - side.column));
  if (rows.slice(at).some((row) => row.some((cell, column) => cellText(cell) && isOther(column))))
    return sheet;
  return {
    ...sheet,
    rows: [
      ...rows.slice(0, at),
      [
        BOOK_IMPORT_COLUMN_LABELS.description,
        BOOK_IMPORT_COLUMN_LABELS.amount,
        BOOK_IMPORT_COLUMN_LABELS.kind,
      ],
      ...sides.flatMap(({ column, name }) =>
        rows
          .slice(first)
          .flatMap((row) =>
            cellText(row[column]) || cellText(row[column + step])
              ? [[row[column], row[column + step], BOOK_ENTRY_KIND_DEFS[KINDS[name] ?? 'gider'].label]]
              : [],
          ),
      ),
    ],
  };
}
