// What a list says is left of each row, against the columns that were counted.
import { type Decimal, ONE, ZERO } from '../../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../../entries.ts';
import { mayBeUncounted, uncountedBy } from '../../../uncounted.ts';
import { kindNamed, numberIn } from '../../headings/cells.ts';
import { PAID_OR_SOLD, RESULT } from '../../kinds/words.ts';
import { doubt, type Remark } from '../remark.ts';
import { isIncome, isSpent, sumIn } from './column-sums.ts';
import { askOf, type ToldList } from './told-list.ts';

const PROFIT = /^(?:(?:net|gunluk|aylik) )*(?:kar|kazanc)$/;
/** What came of an amount; what is merely left may be owed. */
const PAID_OUT = /^(?:net|ele gecen|(?:hesaba|bankaya) (?:gecen|yatan|yatirilan|aktarilan|gelen))\b/;

/** What the counted columns leave of a row. */
const leftIn = ({ own }: ToldList, row: Row): Decimal =>
  own.reduce((sum, one) => {
    const value = numberIn(row, one.column);
    return isIncome(one) === (one.isReturned === true)
      ? sum.minus(value.abs())
      : sum.plus(isIncome(one) || one.isReturned ? value : value.neg());
  }, ZERO);

/** Columns that weren't counted, though what is left of each row proves that they belong to it. */
export function missedColumns(told: ToldList): { column: number; heading: string }[] {
  const { list, rows, own, hasSides } = told;
  const { headings, mapping } = list;
  if (!hasSides) return [];
  const { withholding } = mapping;
  const left = own.some(isSpent) || withholding !== undefined ? RESULT : PAID_OUT;
  const results = headings.flatMap((heading, column) =>
    left.test(normalizeImportText(heading)) && !own.some((one) => one.column === column) ? [column] : [],
  );
  const used = new Set([...Object.values(mapping), ...own.map(({ column }) => column)]);
  // A landlord's result is what the tax that was withheld leaves.
  const isIn = (column: number, result: number, isSale: boolean) =>
    [-1, withholding ?? -1].some((withheld) =>
      rows.every((row) => {
        const missing = leftIn(told, row).minus(numberIn(row, withheld)).minus(numberIn(row, result));
        // Of what was sold a part that is called a sale, too, is no charge.
        return missing.abs().eq(numberIn(row, column).abs()) && !(isSale && missing.gt(0));
      }),
    );
  return headings.flatMap((heading, column) => {
    const text = normalizeImportText(heading);
    const isMoney =
      text && !used.has(column) && !PAID_OR_SOLD.test(text) && !RESULT.test(text) && !uncountedBy(text);
    if (!isMoney || rows.every((row) => numberIn(row, column).isZero())) return [];
    const isSale = SALES_KINDS.some((kind) => kind === kindNamed(text));
    return results.some((result) => isIn(column, result, isSale))
      ? [{ column, heading: cellText(heading) }]
      : [];
  });
}

export function againstOwnResult(
  told: ToldList,
  missed: readonly { column: number; heading: string }[],
): Remark[] {
  const { list, rows, own, hasSides } = told;
  const isOther = (column: number) =>
    rows.some(
      (row) =>
        !numberIn(row, column).isZero() && leftIn(told, row).minus(numberIn(row, column)).abs().gt(ONE),
    );
  const contradicted = list.headings.flatMap((heading, column) =>
    hasSides &&
    PROFIT.test(normalizeImportText(heading)) &&
    !own.some((one) => one.column === column) &&
    isOther(column)
      ? [{ column, heading: cellText(heading) }]
      : [],
  );
  if (contradicted.length)
    return doubt(
      `Sayılan gelirle giderin farkı listenin kendi sonucunu (toplam ${sumIn(rows, contradicted)}) tutmuyor: ${contradicted.map(({ heading }) => heading).join(', ')}. Bir sütun okunmamış ya da yanlış tarafta sayılmış olabilir.`,
    );
  // "Gelir vergisi" may be the owner's, or that of his workers' wages.
  const isRightly = missed.some(({ heading }) => mayBeUncounted(normalizeImportText(heading), 'gider'))
    ? 'Mükellefin kendi vergisi, borcu ya da kişisel harcamasıysa doğrudur. '
    : '';
  return askOf(
    told,
    own.some(isIncome) ? missed : [],
    'Listenin kendi sonucunda olan sütunlar sayılmadı (toplam {toplam}): {sütunlar}.',
    {
      inFile: `${isRightly}Giderse başlığına “gideri”, gelirse “geliri” ekleyip dosyayı yeniden seçin.`,
      choice: `${isRightly}Giderse aşağıda “Gider”i, gelirse “Gelir”i seçin.`,
    },
  );
}
