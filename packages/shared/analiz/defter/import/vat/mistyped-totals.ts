// Who writes his till's list by hand mistypes a sum in some month: the ways in which a day's sales were paid prove it.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal, TOLERATED_MINOR } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';

/**
 * The lookahead turns down a heading with a commission, a return or a carry-over anywhere in it,
 * even where it names cash or card, too.
 */
const WAY =
  /^(?!.*\b(?:komisyon|iade|devir)).*\b(?:nakit|kart\w*|pos|havale|eft|elden|veresiye|online|yemek (?:kart|cek)\w*)\b/;
const TOTAL = /^(?:(?:genel|gunluk|gun) )?toplam(?:i| tutar| tl| satis| ciro| hasilat)?$/;
/** Of these a part may be owed. */
const SOLD = /^(?:(?:gunluk|toplam) )?(?:ciro|hasilat|satis)(?: tutari| toplami)?$/;
const MOST_NAMED = 5;

/** The rows whose total isn't what its parts come to, where those of most others are. */
export function mistypedTotals(rows: readonly Row[], headerRow: number): string[] {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const columnsOf = (pattern: RegExp) => headings.flatMap((text, at) => (pattern.test(text) ? [at] : []));
  // A heading of sales is the total only where none is called a total; of several the first
  // counts.
  const [ways, [total = columnsOf(SOLD)[0] ?? -1]] = [columnsOf(WAY), columnsOf(TOTAL)];
  if (total < 0 || ways.length < 2) return [];
  const minorIn = (row: Row, at: number) =>
    Math.round((readNumber(row[at] ?? null).value?.toNumber() ?? 0) * 100);
  // Rows without a total or without any part say nothing and are left out. One part that equals
  // its total is right but no proof, as nothing was added up there.
  const lines = rows.flatMap((row, at) => {
    const [whole, parts] = [minorIn(row, total), ways.map((way) => minorIn(row, way))];
    if (at <= headerRow || row.some(namesTotal) || !whole || !parts.some(Boolean)) return [];
    const sum = parts.reduce((all, one) => all + one, 0);
    return [{ row, rowNo: at + 1, whole, sum, isProof: parts.filter(Boolean).length > 1 }];
  });
  // The comparison with the tolerance comes first, and its outcome is then compared with isRight.
  const [right = [], wrong = []] = [true, false].map((isRight) =>
    lines.filter(({ whole, sum }) => Math.abs(whole - sum) <= TOLERATED_MINOR === isRight),
  );
  // As many right rows as wrong ones are enough: one day of 1000 + 500 = 1500 lets 155 against 850
  // + 700 be told.
  if (!right.some(({ isProof }) => isProof) || right.length < wrong.length) return [];
  const isOwedPartly = SOLD.test(headings[total] ?? '');
  // A gap that another cell of the row has exactly is explained, as 1700 − 1650 = 50 is by a
  // column of treats. Under a heading of sales only a total below its parts is told, since 1800
  // against 1550 may be owed.
  const told = wrong.filter(({ row, whole, sum }) => {
    const isExplained = row.some(
      (_, at) => at !== total && !ways.includes(at) && Math.abs(minorIn(row, at)) === Math.abs(whole - sum),
    );
    return !isExplained && !(isOwedPartly && whole > sum);
  });
  if (!told.length) return [];
  const quoted = (at: number) => `“${cellText(rows[headerRow]?.[at])}”`;
  const names = told
    .slice(0, MOST_NAMED)
    .map(
      ({ rowNo, whole, sum }) =>
        `${formatInteger(rowNo)}. satırda ${formatMoneyMinor(whole)} yazıyor, ${formatMoneyMinor(sum)} ediyor`,
    );
  const more = told.length > MOST_NAMED ? `; ${formatInteger(told.length - MOST_NAMED)} satır daha` : '';
  return [
    `${quoted(total)}, ${ways.map(quoted).join(' + ')} toplamını tutmuyor: ${names.join('; ')}${more}. Yanlış olanı dosyada düzeltip yeniden seçin.`,
  ];
}
